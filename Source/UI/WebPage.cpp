#include "UI/WebPage.h"
#include "Storage/StandardDirectories.h"
#include <cstdio>
#include <dlfcn.h>

namespace PLOQ {
using PageMaker = WebPage* (*)(WebPageObserver&);

// The program isn't linked with the engine: so it starts without it, and with it as fast as ever.
static PageMaker LoadEngine() {
    const RefPointer<Directory> folder = GetStandardDirectory(StandardDirectoryKind::Resource);
    if (!folder)
        return nullptr;
    const AString file = (StorageToNativePath(folder->GetPath()) + "/libWebPageEngine.so").ToUTF8();
    // Never unloaded, since its threads run until the process ends.
    if (void* engine = dlopen(file.Data(), RTLD_NOW | RTLD_NODELETE))
        return reinterpret_cast<PageMaker>(dlsym(engine, "MakeWebPage"));
    std::fprintf(stderr, "Web pages can't be shown: %s\n", dlerror());
    return nullptr;
}

std::unique_ptr<WebPage> WebPage::Create(WebPageObserver& observer) {
    static const PageMaker make = LoadEngine();
    return std::unique_ptr<WebPage>(make ? make(observer) : nullptr);
}
}
