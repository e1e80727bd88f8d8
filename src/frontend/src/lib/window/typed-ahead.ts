/** For how long keys are held back at most. A text that takes longer to open has failed to. */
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

  /**
   * Ends the holding back of keys, also when the user does something else: then they write nothing more into that text.
   */
  function stop(): void {
    isAwaited = false;
    clearTimeout(timer);
    window.removeEventListener('keydown', keep, true);
    window.removeEventListener('pointerdown', stop, true);
  }

  function keep(event: KeyboardEvent): void {
    const { key, ctrlKey, altKey, metaKey, isComposing } = event;
    if (isComposing || MODIFIERS.includes(key)) return;
    // Ctrl and Alt together make letters, such as the @ of many keyboards.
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

  /**
   * Gives the keys to the text as soon as it is there. `isAwaited` is false where the user has done something else
   * meanwhile.
   */
  function take(): { keys: string[]; isAwaited: boolean } {
    const taken = { keys, isAwaited };
    stop();
    keys = [];
    return taken;
  }

  return { start, take };
}
