/*
 * Words the notes that stand for a picture, in two forms. Those for the system text open with a
 * blank line, since they are appended to it; the blocks have no such lead, as they become a part
 * of a message. `readMessages` picks among the blocks by result: not processed, no text, or text.
 */
import { CANNOT_SEE_NOTE } from './cannot-see-note.js';

// What a model that cannot see is told of a picture. Small ones describe whatever they are not told that they cannot see.

type Recognition = { meanConfidence: number };

/**
 * For a reading that succeeded with an empty text, which is no failure.
 */
export const NO_TEXT_BLOCK =
  '[An image was attached; on-device OCR found no readable text in it. You cannot see the image itself.]';

/**
 * Covers each result that is not `ok`, whether the engine, the size or the picture's data was the
 * cause.
 */
export const UNREADABLE_BLOCK =
  '[An image was attached, but on-device OCR could not process it; local models cannot see images. Ask the user to describe it.]';

/**
 * No function here uses `this`, so `createOcr` can spread them into its service.
 */
export const ocrNotes = {
  buildOcrSystemNote(text: string, { meanConfidence }: Recognition): string {
    const confidence = meanConfidence > 0 ? ` (~${meanConfidence}% mean confidence)` : '';
    return `\n\n[The user attached an image. This app cannot see images while running locally, but it ran on-device OCR (optical character recognition) and extracted the TEXT below${confidence}. This is recognized text ONLY — you did NOT see the image itself: not its layout, colors, charts, diagrams, faces, or any non-text visual content, and OCR can misread characters. Work from this text. If the user asks about anything visual that is not in the text, say plainly that you only have the OCR-extracted text, not the image.]\n\n--- OCR-extracted text (on-device, may contain errors) ---\n${text}\n--- end OCR text ---`;
  },

  buildNoTextNote: (): string =>
    '\n\n[The user attached an image. On-device OCR found no readable text in it. You cannot see images while running locally and have no text to work from — say so plainly and offer to work from a description.]',

  buildCantSeeFallbackNote: (): string => CANNOT_SEE_NOTE,

  /** Takes the picture's place in a message. */
  buildInlineOcrBlock(text: string, { meanConfidence }: Recognition): string {
    // A mean of 0 leaves the figure out; 87 gives ` ~87% confidence`.
    const confidence = meanConfidence > 0 ? ` ~${meanConfidence}% confidence` : '';
    return `[OCR-extracted text from an attached image — on-device OCR${confidence}; you are reading recognized TEXT, not seeing the image, and it may contain errors]\n${text}`;
  },
};
