import { CANNOT_SEE_NOTE } from '../../models/ocr/cannot-see-note.js';
import type { OcrService } from '../../models/ocr/ocr-types.js';
import type { StreamTurnOptions } from './turn-types.js';

export type ImageReader = Pick<OcrService, 'ocrDataUrl' | 'buildOcrSystemNote' | 'buildNoTextNote'>;

/** What the system text says of the user's picture to a model that cannot see it. */
export async function describeImage(
  ocr: ImageReader | null | undefined,
  { attachedImage, writeEvent }: Pick<StreamTurnOptions, 'attachedImage' | 'writeEvent'>,
): Promise<string> {
  if (!attachedImage) return '';
  if (!ocr) return CANNOT_SEE_NOTE;
  const read = await ocr.ocrDataUrl(attachedImage.dataUrl);
  if (!read.ok) {
    void writeEvent({ type: 'ocr-status', used: false, reason: 'engine-unavailable' });
    return CANNOT_SEE_NOTE;
  }
  if (!read.text) {
    void writeEvent({ type: 'ocr-status', used: false, reason: 'no-text' });
    return ocr.buildNoTextNote();
  }
  const { text, meanConfidence: confidence } = read;
  void writeEvent({ type: 'ocr-status', used: true, confidence, chars: text.length });
  return ocr.buildOcrSystemNote(text, read);
}
