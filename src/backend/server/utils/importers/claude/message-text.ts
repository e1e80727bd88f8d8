import type { LeftOutNotes } from '#shared/imports/left-out.js';
import { cutText, shortenText } from '#shared/texts/cut-text.js';
import { type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { changesFiles, readWrittenFiles, type WrittenFiles } from './written-files.js';

const MAX_TOOL_RESULT = 500;
const MAX_ATTACHMENT = 2000;

/** Stands in the flattened copy of a message wherever Claude thought or used a tool. */
const PLACEHOLDER = /```\s*This block is not supported on your current device yet\.\s*```/g;

/** Pasted text is what the user said, and not a file beside it. */
const PASTED_TEXT = /^(paste(-\d+)?\.txt)?$/;

/** What was said in a message, or nothing. `files` holds what Claude had written before it, and is brought up to date. */
export function extractMessageText({ content, text }: JsonRecord, files: WrittenFiles): string {
  const blocks = listOf(content).map(recordOf);
  const written = readWrittenFiles(blocks, files);
  return joinBlocks(blocks, written) || textOf(text).replace(PLACEHOLDER, '').trim();
}

/** What earlier versions have stored of a message, where that was less: they left out how Claude had changed a file. */
export function extractEarlierText({ content }: JsonRecord): string | undefined {
  const blocks = listOf(content).map(recordOf);
  if (!blocks.some(changesFiles)) return undefined;
  const whole = blocks.filter((block) => !changesFiles(block));
  return joinBlocks(blocks, readWrittenFiles(whole, new Map()));
}

function joinBlocks(blocks: readonly JsonRecord[], written: ReadonlyMap<JsonRecord, string>): string {
  return blocks
    .map((block) => readBlock(block, written.get(block)))
    .filter(Boolean)
    .join('\n')
    .trim();
}

/** The text of attached files and the names of pictures, each on lines of its own, to follow the message. */
export function extractAttachmentContext({ attachments, files }: JsonRecord): string {
  const texts = listOf(attachments).map(recordOf).map(readAttachment);
  const pictures = listOf(files).map((file) => `[Image: ${textOf(recordOf(file).file_name) || 'image'}]`);
  return [...texts, ...pictures]
    .filter(Boolean)
    .map((part) => `\n${part}`)
    .join('');
}

/** Pictures are not in the export, nor is what stands in some files. */
export function noteLeftOut({ attachments, files }: JsonRecord, leftOut: LeftOutNotes): void {
  for (const { file_name } of listOf(files).map(recordOf)) leftOut.noteFile(textOf(file_name));
  for (const { file_name, extracted_content } of listOf(attachments).map(recordOf)) {
    const [name, text] = [textOf(file_name), textOf(extracted_content)];
    if (!text.trim()) leftOut.noteFile(name);
    else if (!PASTED_TEXT.test(name) && text.length > MAX_ATTACHMENT) leftOut.note('shortened', { name });
  }
}

function readBlock({ type, text, name, content }: JsonRecord, written?: string): string {
  switch (type) {
    case 'text':
    case 'voice_note':
      return textOf(text);
    case 'tool_use':
      return `[Tool: ${textOf(name) || 'unknown'}]${written ? `\n${written}\n` : ''}`;
    case 'tool_result': {
      const result = cutText(readResult(content), MAX_TOOL_RESULT);
      return result && `[Tool result: ${result}]`;
    }
    default:
      // Thoughts, and notes of the service that nobody said.
      return '';
  }
}

function readResult(content: unknown): string {
  if (typeof content === 'string') return content;
  return listOf(content)
    .map(recordOf)
    .filter(({ type }) => type === 'text')
    .map(({ text }) => textOf(text))
    .join('\n');
}

function readAttachment({ file_name, file_type, extracted_content }: JsonRecord): string {
  const name = textOf(file_name);
  const text = textOf(extracted_content);
  if (!text.trim()) return name && `[Attached: ${name}]`;
  const shown = PASTED_TEXT.test(name) ? text : shortenText(text, MAX_ATTACHMENT, '... [truncated]');
  return `[Attached: ${name || 'file'} (${textOf(file_type) || 'unknown'})]\n${shown}`;
}
