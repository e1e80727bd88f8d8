/*
 * Turns the picture parts of chat messages into text parts, by way of the two readers it is given,
 * and sums up how the reading went. Each result is described in its picture's place and also kept
 * in a list, from which the totals are computed at the end. The caller's messages stay as they
 * are: one without pictures is passed on as the same object, one with pictures is copied with a
 * new content array.
 */
import { isRecord, type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import type { ChatMessage } from '../chat/chat-messages.js';
import { NO_TEXT_BLOCK, ocrNotes, UNREADABLE_BLOCK } from './ocr-notes.js';
import type { OcrMessages, OcrResult, OcrService } from './ocr-types.js';

type Readers = Pick<OcrService, 'ocrBase64' | 'ocrDataUrl'>;

/** The list with texts in place of its pictures, which are read one after the other. */
export async function readMessages(readers: Readers, messages: ChatMessage[]): Promise<OcrMessages> {
  const results: OcrResult[] = [];

  async function replacePicture(part: unknown): Promise<unknown> {
    if (!isPicture(part)) return part;
    const result = await readSource(readers, part.source);
    results.push(result);
    return { type: 'text', text: describe(result) };
  }

  const read: ChatMessage[] = [];
  for (const message of messages) {
    const { content } = message;
    if (!Array.isArray(content) || !content.some(isPicture)) {
      read.push(message);
      continue;
    }
    const parts: unknown[] = [];
    for (const part of content) parts.push(await replacePicture(part));
    read.push({ ...message, content: parts });
  }

  // Pictures without text don't pull the mean down: one read at 90 and two that gave nothing make
  // 90, not 30.
  const confidences = results.flatMap(({ text, meanConfidence }) =>
    text && meanConfidence > 0 ? [meanConfidence] : [],
  );
  const sum = confidences.reduce((total, confidence) => total + confidence, 0);
  // With nothing to average, the divisor becomes 1 and the mean 0 instead of NaN.
  return {
    messages: read,
    used: results.some(({ text }) => text !== ''),
    blocks: results.length,
    meanConfidence: Math.round(sum / (confidences.length || 1)),
    engineFailed: results.some(({ engineFailed }) => engineFailed),
  };
}

function isPicture(part: unknown): part is JsonRecord {
  return isRecord(part) && part.type === 'image' && Boolean(part.source);
}

/**
 * A source that is no record is taken as a data URL itself; base64 without data falls through to
 * the address fields.
 */
function readSource({ ocrBase64, ocrDataUrl }: Readers, source: unknown): Promise<OcrResult> {
  if (!isRecord(source)) return ocrDataUrl(textOf(source));
  return source.type === 'base64' && source.data
    ? ocrBase64(textOf(source.data))
    : ocrDataUrl(textOf(source.url || source.dataUrl));
}

function describe(result: OcrResult): string {
  if (!result.ok) return UNREADABLE_BLOCK;
  return result.text ? ocrNotes.buildInlineOcrBlock(result.text, result) : NO_TEXT_BLOCK;
}
