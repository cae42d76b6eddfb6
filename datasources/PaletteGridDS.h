#pragma once

#include "binding/ListItem.h"
#include "platform/bindery/data-source.h"
#include "platform/glazier/images.h"
#include "uiconfig/XmlContainer.h"

// Wraps an image so that it can be drawn at any size.
class WResizedIcon : public Framework::FlexibleImage {
public:
    explicit WResizedIcon(Framework::IImage* inner) : inner(inner) {}

    using FlexibleImage::Draw;
    void Draw(const Framework::DCXCDC& dc, const DrawParams& params) override;
    bool HasPicture() override { return inner && inner->HasPicture(); }

private:
    TmsUtils::comlike_ptr<Framework::IImage> inner;
};

// Describes the cell under the pointer for the rich tooltip of a palette grid.
class WPaletteGridDS : public DataSource<WPaletteGridDS> {
public:
    void FillDataSourceMap();

    void BuildItem(XmlItem item, TmsUtils::comlike_ptr<Framework::IImage> image);

private:
    TmsStringT<wchar_t> GetHeader();
    TmsStringT<wchar_t> GetDescription();
    WCmnUI_ListItem GetIcon();

    WXmlNode entry;  // a copy of the cell's node
    TmsUtils::comlike_ptr<Framework::IImage> icon;
};
