import type { DesktopShell, ShellMenuItem, ShellWindow } from '../shell/desktop-shell.js';

const MAX_SUGGESTIONS = 6;

/** Offers corrections on a right-click on a misspelled word; every other right-click belongs to the page. */
export function attachSpellCheckMenu(shell: Pick<DesktopShell, 'popupMenu'>, window: ShellWindow): void {
  const { page } = window;

  page.on('context-menu', ({ isEditable, misspelledWord, dictionarySuggestions }) => {
    if (!isEditable || !misspelledWord) return;
    const suggestions: ShellMenuItem[] = dictionarySuggestions
      .slice(0, MAX_SUGGESTIONS)
      .map((word) => ({ label: word, click: () => page.replaceMisspelling(word) }));
    try {
      shell.popupMenu(window, [
        ...(suggestions.length > 0 ? suggestions : [{ label: 'No suggestions', enabled: false }]),
        { type: 'separator' },
        {
          label: `Add "${misspelledWord}" to dictionary`,
          click: () => page.addWordToDictionary(misspelledWord),
        },
      ]);
    } catch {
      // The word stays underlined, and the user writes on.
    }
  });
}
