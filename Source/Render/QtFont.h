#pragma once
// Only for .cpp files: headers of ours name no Qt type.
#include "Render/FontPlatform.h"
#include <QFont>

namespace PLOQ {
// The font that texts are rasterised with. A native field that takes it shows them alike.
QFont ToQtFont(const FontPlatform::Face& face);
}
