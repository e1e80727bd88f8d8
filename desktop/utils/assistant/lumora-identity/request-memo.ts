import type { Memo, WriteMemo } from '../../models/memos/write-memo.js';
import { requireWrittenText } from '../../models/model-output/require-written-text.js';
import { NoTextError } from '../../models/model-policy/no-text-error.js';

export type MemoQuestion = {
  system: string;
  prompt: string;
  /** The tag that the usage log counts the call under. */
  feature: string;
  /** In whose voice the text is wanted; without it, the model for background work writes. */
  targetGenus?: string;
  /** The project that the text is about. */
  currentProjectId?: string;
  signal?: AbortSignal;
};

type WrittenMemo = Pick<Memo, 'memo' | 'truncated'> & { model: string | null; provider: string | null };

/** Why an answer could not be read. */
export const BROKE_OFF = 'the answer was too long and broke off';

/**
 * Has a model write by itself, mostly in Lumora's name. The text is empty where the model had nothing to say; rejects with
 * the reason, for the user to read, when the call failed.
 */
export async function requestMemo(
  { writeMemo }: { writeMemo: WriteMemo },
  { system, prompt, ...question }: MemoQuestion,
): Promise<WrittenMemo> {
  try {
    const { memo, ...author } = await writeMemo({
      ...question,
      messages: [
        { role: 'system', content: system },
        { role: 'user', content: prompt },
      ],
      // What is remembered of the user would sway what she says about herself.
      skipMemoryBundle: true,
    });
    return { memo: memo.trim(), ...author };
  } catch (error) {
    if (error instanceof NoTextError && error.reason === 'empty') {
      return { memo: '', model: null, provider: null };
    }
    throw error;
  }
}

/** For a text that is kept: half of one would take the place of the whole, and nobody would know. */
export async function requestWholeMemo(
  services: { writeMemo: WriteMemo },
  question: MemoQuestion,
): Promise<WrittenMemo> {
  const written = await requestMemo(services, question);
  if (written.truncated) throw new NoTextError('cut-off', 'The answer was too long and broke off');
  return { ...written, memo: requireWrittenText(written.memo) };
}
