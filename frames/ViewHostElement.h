#pragma once

#include "frames/Container.h"

// An area with tabs for panels, documents or other views. Panels and documents are only updated while they
// are selected.
class WViewHostElement : public WContainer {
public:
    WViewHostElement(IParent* parent, const WXmlNode& node);

    bool Initialize() override;
    WXmlNode Save(const WXmlNode& parentNode) override;
    bool IsShownAtNextStart() override { return visual || HasChildShownAtNextStart(); }
    int GetRole() override;
    bool UpdateChild(IElement* child) override;

    const Str& GetCategory() const { return category; }
    const Str& GetSelectedView() const { return selectedView; }
    void SetSelectedView(const Str& id) { selectedView = id; }
    bool IsUserCollapsed() const { return userCollapsed; }
    void SetUserCollapsed(bool collapsed) { userCollapsed = collapsed; }

private:
    enum class Kind { Pages, Tabs, Other };

    Str category;
    Str selectedView;
    bool userCollapsed = false;
    Kind kind;
};
