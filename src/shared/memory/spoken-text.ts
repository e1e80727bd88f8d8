import { withoutProvenanceLine } from '#shared/chat/provenance-line.js';

/** Above what the user writes, the canvas puts the files and notes that go along with it. */
const CONTEXT_START = /^(### |# File Attachments\n)/;
/** The time before each message of the canvas. */
const TIME = /(?:^|\n\n)\[\d{4}-\d\d-\d\d \d\d:\d\d\] /;
/** Early versions remembered an answer that was sent on behind the question that it had answered. */
const BEFORE_LAST_TIME = /^.*\n\n\[\d{4}-\d\d-\d\d \d\d:\d\d\] /s;
const LEADING_TIME = /^(?:\n\n)?\[\d{4}-\d\d-\d\d \d\d:\d\d\] /;

/** A user's message without the context that went along: only what they said themselves is looked up and remembered. */
export function withoutContext(text: string): string {
  const time = CONTEXT_START.test(text) && TIME.exec(text);
  return time ? text.slice(time.index).trimStart() : text;
}

export function withoutTime(text: string): string {
  return text.replace(LEADING_TIME, '');
}

/** What an AI has written in the user's place, without what tells the models so. */
export function readSentOn(text: string): string {
  return withoutProvenanceLine(text.replace(BEFORE_LAST_TIME, ''));
}
