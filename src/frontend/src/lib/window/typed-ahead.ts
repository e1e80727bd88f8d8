/** Whatever takes longer has gone wrong, and no key may be held back for it. */
const LONGEST_MS = 10_000;
const MODIFIERS = ['Shift', 'Control', 'Alt', 'AltGraph', 'Meta', 'CapsLock'];

/**
 * Keeps the keys that are pressed while the text that they are meant for is still on its way, as after the name of a new
 * page. Letters stand for themselves; the only other key is Enter.
 */
export function createTypedAhead() {
  let keys: string[] = [];
  let isAwaited = false;
  let timer: ReturnType<typeof setTimeout>;

  function start(): void {
    take();
    isAwaited = true;
    timer = setTimeout(stop, LONGEST_MS);
    window.addEventListener('keydown', keep, true);
    window.addEventListener('pointerdown', stop, true);
  }

  /** Whoever does something else writes nothing more there. */
  function stop(): void {
    isAwaited = false;
    clearTimeout(timer);
    window.removeEventListener('keydown', keep, true);
    window.removeEventListener('pointerdown', stop, true);
  }

  function keep(event: KeyboardEvent): void {
    const { key, ctrlKey, altKey, metaKey, isComposing } = event;
    if (isComposing || MODIFIERS.includes(key)) return;
    // Both together make letters, such as the @ of many keyboards.
    const isLetter = [...key].length === 1 && !metaKey && (!ctrlKey || altKey);
    if (!isLetter && key !== 'Enter' && key !== 'Backspace') {
      stop();
      return;
    }
    event.preventDefault();
    event.stopImmediatePropagation();
    if (key === 'Backspace') keys.pop();
    else keys.push(key);
  }

  /** For the text as soon as it is there; for nobody, where it does not come. */
  function take(): { keys: string[]; isAwaited: boolean } {
    const taken = { keys, isAwaited };
    stop();
    keys = [];
    return taken;
  }

  return { start, take };
}
