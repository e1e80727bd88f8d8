import { mergeTexts } from './merge-texts.js';
import type { TextFormat } from './text-blocks.js';

type Texts = Parameters<typeof mergeTexts>[0];
type Rewriting = (text: string) => string;

/** What writes a text as the editor would, so that only real changes count. */
export async function loadRewriting(format: TextFormat): Promise<Rewriting> {
  if (format === 'code') return (text) => text;
  const { rewriteAsEditor } = await import('../ui/rich-text/rewrite-text.js');
  return (text) => rewriteAsEditor(text, format);
}

/** Merges two versions of a text that both grew from `base`. */
export function mergeAsWritten(
  { base, mine, theirs }: Texts,
  { format, rewrite }: { format: TextFormat; rewrite: Rewriting },
): ReturnType<typeof mergeTexts> {
  if (mine === base) return { text: theirs, isWhole: true };
  const mergeAs = (write: Rewriting) =>
    mergeTexts({ base: write(base), mine: write(mine), theirs: write(theirs) }, format);
  // The Markdown editor keeps the markup of all that nobody touches. So the texts can mostly be merged as they are written.
  const asWritten = format === 'markdown' ? mergeAs((text) => text) : null;
  return asWritten?.isWhole ? asWritten : mergeAs(rewrite);
}
