/*
 * Reads the text in image bytes and turns whatever fails on the way into a result with `ok:
 * false`. A data URL loses its prefix, base64 is decoded, and both end in `ocrBuffer`, which
 * checks the size, waits for the engine, sharpens the picture and has it recognised. `engine` and
 * `isReady` are the state that the calls of one service share: calls that overlap wait for the
 * same engine, and `forget` clears both once it has failed, exited or been terminated.
 */
import type { DebugLog } from '#base/debug-log.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { getBoundedImageDimensions, MAX_IMAGE_INPUT_PIXELS } from '../../system/images/image-bounds.js';
import { type OcrEngine, startOcrEngine } from './ocr-engine.js';
import { readMessages } from './ocr-messages.js';
import { ocrNotes } from './ocr-notes.js';
import type { OcrResult, OcrService } from './ocr-types.js';
import { sharpenText } from './sharpen-text.js';

type OcrOptions = {
  /** The folder with the English language data. */
  langPath?: string;
  /**
   * Counts the encoded file; the default is 26,214,400 bytes.
   */
  maxImageBytes?: number;
  /**
   * Counts width times height, since a small file can unpack into a very large picture.
   */
  maxInputPixels?: number;
};

/**
 * Lets `ocrBuffer` tell an engine that did not start from a picture that could not be read.
 */
class EngineFailure extends Error {}

/** The engine starts with the first picture and stays, since starting takes longer than reading. */
export function createOcr(
  debugLog: DebugLog,
  { langPath, maxImageBytes = 25 * 1024 * 1024, maxInputPixels = MAX_IMAGE_INPUT_PIXELS }: OcrOptions = {},
): OcrService {
  let engine: OcrEngine | null = null;
  let isReady = false;

  async function getEngine(): Promise<OcrEngine> {
    if (!engine) {
      const started = startOcrEngine({ langPath, onEnd: () => forget(started) });
      // Set before the first `await`, so that a second call finds this engine and does not start
      // its own.
      engine = started;
      debugLog('[ocr] engine starting');
    }
    const current = engine;
    try {
      await current.started;
      // `terminate` may have cleared `engine` during the wait; an engine that is being ended must
      // not count as ready.
      isReady = current === engine;
      return current;
    } catch (error) {
      forget(current);
      debugLog('[ocr] engine not started');
      throw new EngineFailure(`OCR engine unavailable: ${errorMessage(error)}`);
    }
  }

  /** The next picture starts another. */
  function forget(ended: OcrEngine): void {
    // A thread can report its exit after a successor has started, which must not be cleared in its
    // place.
    if (engine !== ended) return;
    engine = null;
    isReady = false;
  }

  async function ocrBuffer(image: Uint8Array): Promise<OcrResult> {
    const start = performance.now();
    const elapsed = () => Math.round(performance.now() - start);
    try {
      checkSize(image);
      const { recognize } = await getEngine();
      const sharpened = await sharpen(image);
      const { text, confidence } = await recognize(sharpened ?? image);
      const trimmed = text.trim();
      return {
        text: trimmed,
        meanConfidence: Math.round(confidence),
        wordCount: trimmed.split(/\s+/).filter(Boolean).length,
        preprocessed: sharpened !== null,
        durationMs: elapsed(),
        ok: true,
      };
    } catch (error) {
      const failure = fail(errorMessage(error) || 'ocr failed', elapsed());
      return error instanceof EngineFailure ? { ...failure, engineFailed: true } : failure;
    }
  }

  function checkSize(image: Uint8Array): void {
    if (image.length === 0) throw new Error('empty image buffer');
    if (image.length > maxImageBytes) {
      throw new Error(`image is too large (${image.length} bytes; limit ${maxImageBytes} bytes)`);
    }
    // Called for the error it throws; the dimensions are not needed here.
    getBoundedImageDimensions(image, maxInputPixels);
  }

  async function sharpen(image: Uint8Array): Promise<Buffer | null> {
    try {
      return await sharpenText(Buffer.from(image), maxInputPixels);
    } catch {
      // Letters can mostly be read in the picture as it is, too.
      debugLog('[ocr] image not prepared');
      return null;
    }
  }

  const readers = {
    ocrBuffer,
    ocrBase64: async (image: string) =>
      image ? ocrBuffer(Buffer.from(image, 'base64')) : fail('empty base64'),
    // Without a comma `indexOf` gives -1 and the slice starts at 0, so plain base64 passes whole,
    // while `data:image/png;base64,AAAA` becomes `AAAA`.
    ocrDataUrl: async (dataUrl: string) =>
      dataUrl ? readers.ocrBase64(dataUrl.slice(dataUrl.indexOf(',') + 1)) : fail('no data url'),
  };

  return {
    ...readers,
    ...ocrNotes,
    ocrMessages: (messages) => readMessages(readers, messages),
    warm: () =>
      getEngine().then(
        () => true,
        () => false,
      ),
    async terminate() {
      const ending = engine;
      if (!ending) return;
      // Forgotten before the thread has stopped, so that a picture arriving meanwhile starts a new
      // engine.
      forget(ending);
      await ending.end();
    },
    isReady: () => isReady,
  };
}

function fail(error: string, durationMs = 0): OcrResult {
  return { text: '', meanConfidence: 0, wordCount: 0, preprocessed: false, durationMs, ok: false, error };
}
