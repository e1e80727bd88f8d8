/** A moment at another window is none in which somebody works at another computer. */
const SHORTEST_ABSENCE_MS = 10_000;

/**
 * Calls `look` when the user comes back to the window after a while, until the returned function is called. The server tells of
 * all that it changes, but not of what a sync service has put into its files meanwhile.
 */
export function onReturn(look: () => void): () => void {
  let leftAt: number | undefined;
  const leave = () => {
    // Other clocks stand still while the computer sleeps.
    leftAt = Date.now();
  };
  const comeBack = () => {
    const absenceMs = Math.abs(Date.now() - (leftAt ?? Date.now()));
    leftAt = undefined;
    if (absenceMs >= SHORTEST_ABSENCE_MS) look();
  };
  window.addEventListener('blur', leave);
  window.addEventListener('focus', comeBack);
  return () => {
    window.removeEventListener('blur', leave);
    window.removeEventListener('focus', comeBack);
  };
}
