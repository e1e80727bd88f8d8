import { isRecord } from '#shared/values/unknown-values.js';

/** In capturing brackets, so that splitting by it keeps the links. */
const LINK = /(https?:\/\/[^\s)]+|www\.[^\s)]+)/i;

const EMAIL = '\\b[A-Z0-9._%+-]+@[A-Z0-9.-]+\\.[A-Z]{2,}\\b';
const EACH_EMAIL = new RegExp(EMAIL, 'gi');

/**
 * Addresses that follow each other directly, as in "jo@a.org%2Cada@b.org". Begins only where a run of such characters begins: a
 * search from every boundary inside a long token takes for ever.
 */
const JOINED_EMAILS = new RegExp(`(?<![A-Z0-9._%+-])[.%+-]*(?:${EMAIL})+`, 'gi');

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

const NAME_AFTER_INDICATOR = new RegExp(`\\b((?:${PERSON_INDICATORS.join('|')}):?\\s+)(${NAME})\\b`, 'g');
const NAME_BEFORE_TIME = new RegExp(`\\b${NAME}(?=\\s+\\d{4}-\\d{2}-\\d{2}T\\d{2}:)`, 'g');

/** Tells what stands in the place of an address or a name. */
type WriteMask = (kind: 'EMAIL' | 'PERSON', value: string) => string;

/**
 * Masks e-mail addresses, and names where the words around them say that a person is meant. Links stay as they are, and
 * so does everything that is no text.
 */
export function redactPIIText<T>(text: T): T | string {
  return typeof text === 'string' ? maskText(text, (kind) => `[${kind}]`) : text;
}

export function maskText(text: string, writeMask: WriteMask): string {
  return text
    .split(LINK)
    .map((part, index) => (index % 2 === 1 ? part : maskProse(part, writeMask)))
    .join('');
}

/** Masks the texts of chat messages in a copy. Images, tool calls and all other fields stay as they are. */
export function redactPIIMessages<T>(messages: T, redactText: (text: unknown) => unknown = redactPIIText): T {
  if (!Array.isArray(messages)) return messages;
  // Only texts change, so the copy has the type of what came in.
  return messages.map((message: unknown) => {
    if (!isRecord(message)) return message;
    return 'content' in message
      ? { ...message, content: redactContent(message.content, redactText) }
      : { ...message };
  }) as T;
}

function redactContent(content: unknown, redactText: (text: unknown) => unknown): unknown {
  if (!Array.isArray(content)) return redactText(content);
  return content.map((part: unknown) =>
    isRecord(part) && typeof part.text === 'string'
      ? { ...part, text: redactText(part.text) }
      : redactText(part),
  );
}

function maskProse(text: string, writeMask: WriteMask): string {
  return text
    .replace(JOINED_EMAILS, (emails) => emails.replace(EACH_EMAIL, (email) => writeMask('EMAIL', email)))
    .replace(NAME_AFTER_INDICATOR, (_, before, name) => before + writeMask('PERSON', name))
    .replace(NAME_BEFORE_TIME, (name) => writeMask('PERSON', name));
}
