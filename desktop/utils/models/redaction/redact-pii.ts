import { isRecord } from '../../../../src/shared/unknown-values.js';

/** In capturing brackets, so that splitting by it keeps the links. */
const LINK = /(https?:\/\/[^\s)]+|www\.[^\s)]+)/i;

/** Begins only where a run of such characters begins: a search from every boundary inside a long token takes for ever. */
const EMAIL = /(?<![A-Z0-9._%+-])([.%+-]*)[A-Z0-9_][A-Z0-9._%+-]*@[A-Z0-9.-]+\.[A-Z]{2,}\b/gi;

/** What stands in the place of what was masked. */
export const MASK = /\[(?:EMAIL|PERSON)\]/;

const NAME = '[A-Z][a-z]+\\s+[A-Z][a-z]+';

const PERSON_INDICATORS = [
  'By',
  'From',
  'To',
  'CC',
  'Cc',
  'Assigned to',
  'Assignee',
  'Owner',
  'Reporter',
  'Author',
  'Created by',
  'Updated by',
  'Posted by',
];

const NAME_AFTER_INDICATOR = new RegExp(`\\b((?:${PERSON_INDICATORS.join('|')}):?\\s+)${NAME}\\b`, 'g');
const NAME_BEFORE_TIME = new RegExp(`\\b${NAME}(?=\\s+\\d{4}-\\d{2}-\\d{2}T\\d{2}:)`, 'g');

/**
 * Masks e-mail addresses, and names where the words around them say that a person is meant. Links stay as they are, and
 * so does everything that is no text.
 */
export function redactPIIText<T>(text: T): T | string {
  if (typeof text !== 'string') return text;
  return text
    .split(LINK)
    .map((part, index) => (index % 2 === 1 ? part : redactProse(part)))
    .join('');
}

/** Masks the texts of chat messages in a copy. Images, tool calls and all other fields stay as they are. */
export function redactPIIMessages<T>(messages: T): T {
  if (!Array.isArray(messages)) return messages;
  // Only texts change, so the copy has the type of what came in.
  return messages.map((message: unknown) => {
    if (!isRecord(message)) return message;
    return 'content' in message ? { ...message, content: redactContent(message.content) } : { ...message };
  }) as T;
}

function redactContent(content: unknown): unknown {
  if (!Array.isArray(content)) return redactPIIText(content);
  return content.map((part: unknown) =>
    isRecord(part) && typeof part.text === 'string'
      ? { ...part, text: redactPIIText(part.text) }
      : redactPIIText(part),
  );
}

function redactProse(text: string): string {
  return text
    .replace(EMAIL, '$1[EMAIL]')
    .replace(NAME_AFTER_INDICATOR, '$1[PERSON]')
    .replace(NAME_BEFORE_TIME, '[PERSON]');
}
