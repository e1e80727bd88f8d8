import type { OverlayConversation, OverlayConversationSummary } from '#shared/lumora/lumora-chat.js';
import { toPreview, toTypedPreview } from '#shared/markdown/plain-text.js';
import { cutText, cutToWord } from '#shared/texts/cut-text.js';
import { foldText, readSearchedWords } from '#shared/texts/fold-text.js';
import { foldedPattern } from '#shared/texts/folded-pattern.js';

const EXCERPT_LENGTH = 160;
/** What stands before the first word that was found belongs to it. */
const LEAD_LENGTH = 40;

/** Null where not all words of `text` stand in the conversation; else the passage to show, if it is not the title. */
export function findText(
  { title, messages }: Pick<OverlayConversation, 'title' | 'messages'>,
  text: string,
): Pick<OverlayConversationSummary, 'excerpt' | 'foundAt'> | null {
  const words = readSearchedWords(text);
  const heading = foldText(title ?? '');
  const isIn = (said: string) => words.every((word) => said.includes(word));
  if (isIn(heading)) return {};
  const all = messages.map(({ content }) => foldText(content));
  if (!isIn([heading, ...all].join('\n'))) return null;
  // The message that holds them all, else the first that holds one.
  const whole = all.findIndex(isIn);
  const place = whole >= 0 ? whole : all.findIndex((said) => words.some((word) => said.includes(word)));
  const { role, content, timestamp } = messages[place]!;
  const passage = role === 'user' ? toTypedPreview(content) : toPreview(content);
  return { excerpt: cutAround(passage, words), foundAt: timestamp };
}

function cutAround(content: string, words: string[]): string {
  const first = content.search(new RegExp(words.map(foldedPattern).join('|'), 'i'));
  const passage = first > LEAD_LENGTH ? cutToWord(content, first - LEAD_LENGTH, LEAD_LENGTH) : content;
  const shown = cutText(passage, EXCERPT_LENGTH);
  return `${passage === content ? '' : '…'}${shown}${shown.length < passage.length ? '…' : ''}`;
}
