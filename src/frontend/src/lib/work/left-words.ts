import { create } from 'zustand';
import { readGrowingText } from '../markdown/growing-texts.js';
import { followTopic } from '../window/window-topics.js';

const useTexts = create<Readonly<Record<string, string>>>(() => ({}));

/**
 * For an errand whose server has gone: the user goes on seeing what a model had written until then. Should the server be there
 * after all, it tells how the errand stands.
 */
export function keepWordsInSight(errand: string): void {
  const words = readGrowingText(`errand-words/${errand}`);
  if (!words.trim()) return;
  useTexts.setState({ [errand]: words });
  const leave = followTopic(`errands/${errand}`, {
    onEvent() {
      leave();
      useTexts.setState(({ [errand]: _, ...others }) => others, true);
    },
  });
}

/** Empty for errands that have not ended like this. */
export function useLeftWords(errands: readonly string[]): string {
  return useTexts((texts) => errands.map((errand) => texts[errand]).find(Boolean)) ?? '';
}
