/*
 * Fills localized texts and shows them in message boxes of the running application, so a
 * QMZApplication has to exist before anything is told or asked.
 */
#include "Program/Messages.h"
#include "Settings/LocalizedString.h"

namespace PLOQ {
String FillText(const char* key, const String& filling) {
    String text = LocalizedString(key);
    text.ReplaceAll("%s", filling);
    return text;
}

void TellUser(MessageKind kind, const String& text, const char* captionKey) {
    QMZApplication::Get().ShowMessage(kind, text, LocalizedString(captionKey), LocalizedString("OK"), {}, {});
}

bool AskUser(const char* textKey, const char* captionKey) {
    // The answer is the button's place in the argument list: Yes is 0.
    return QMZApplication::Get().ShowMessage(QuestionMessage, LocalizedString(textKey), LocalizedString(captionKey),
                                             LocalizedString("YES"), LocalizedString("NO"), {}) == 0;
}
}
