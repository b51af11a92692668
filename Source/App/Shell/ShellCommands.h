/*
 * Declares the commands made once for the whole window, which observe the application to keep
 * their toggles up to date.
 */
#pragma once
#include "App/Modes/Mode.h"
#include "Foundation/Command.h"
#include "Program/QMZApplication.h"

namespace PLOQ {
class DocumentFile;

// The commands that all modes share, in QMZ.commands.
class ShellCommands : public QMZApplicationObserver {
public:
    ShellCommands(const Workspace& shared, DocumentFile& document);

private:
    void OnBrandChanged(QMZBrands brand) override;
    void OnExtendedTooltipChanged(bool isExtended) override { longTips->SetToggled(isExtended); }

    void AddFileCommands(DocumentFile& document);
    void AddBrandCommands();
    void Publish(const AString& key, const RefPointer<Command>& command) const;

    const Workspace workspace;
    // Set before the observing starts, as OnExtendedTooltipChanged uses it unchecked.
    RefPointer<Command> longTips;
    // Holds only the brands that have a command.
    BasicMap<QMZBrands, RefPointer<Command>> brands;
};
}
