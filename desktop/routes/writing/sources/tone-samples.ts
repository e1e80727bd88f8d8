/*
 * Gives back the text of a web page or of an uploaded plain text file as a sample of writing. Both
 * routes check their input, read the text, refuse it if it is too short and cut it if it is too
 * long. Unlike the file sources, the answers do not say whether something was cut.
 */
import { Router } from 'express';
import { cutText } from '#shared/texts/cut-text.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import type { FileSample, PageSample } from '#shared/writing/writing-sources.js';
import { readPlainText } from '../../../utils/imports/documents/document-text.js';
import { Refusal } from '../../../utils/system/http/refusal.js';
import {
  answerFetchFailures,
  isWebAddress,
  readWebPage,
} from '../../../utils/tools/web-pages/outside-pages.js';
import type { WritingServices } from '../writing-context.js';
import { isPlainText, requireUpload } from './uploads.js';

/**
 * The messages below speak of "too little text" from this limit: 99 characters are refused, 100
 * pass.
 */
export const SHORTEST_SAMPLE = 100;
const MAX_SAMPLE_LENGTH = 50_000;
const MAX_TITLE_LENGTH = 200;

/** Texts that show how somebody writes. The interface collects them for the analysis; nothing is stored here. */
export function createToneSampleRoutes({ safeFetch }: WritingServices) {
  const router = Router();

  router.post(
    '/content/tone-profiles/parse-url',
    answerFetchFailures('URL could not be fetched safely', async (req, res) => {
      // A missing `url` ends up in the 400 below like any other text that is no web address. The
      // trimmed form is both fetched and returned.
      const sourceUrl = textOf(recordOf(req.body).url).trim();
      if (!isWebAddress(sourceUrl)) throw new Refusal(400, 'url must start with http:// or https://');
      const { title, text } = await readWebPage(safeFetch, sourceUrl);
      if (text.length < SHORTEST_SAMPLE) {
        throw new Refusal(
          422,
          'Page fetched but yielded too little text — try a different URL or paste the content directly',
        );
      }
      res.json({
        title: cutText(title, MAX_TITLE_LENGTH),
        content: cutText(text, MAX_SAMPLE_LENGTH),
        sourceUrl,
      } satisfies PageSample);
    }),
  );

  router.post('/content/tone-profiles/parse-document', async (req, res) => {
    const { filename, bytes } = requireUpload(req);
    const text = isPlainText(filename) ? readPlainText(bytes) : null;
    // Catches two cases with one answer: a name with another extension, and a plain text name
    // whose bytes the reader gives up on. An empty string is not `null` and goes on to the length
    // check.
    if (text === null) {
      throw new Refusal(
        415,
        'Only .txt and .md files supported in this version. Paste content directly for other formats.',
      );
    }
    // Trimmed before it is measured, so blank lines cannot lift a short text over the minimum.
    const sample = text.replaceAll('\r\n', '\n').trim();
    if (sample.length < SHORTEST_SAMPLE) {
      throw new Refusal(422, 'File parsed but yielded too little text (under 100 chars)');
    }
    res.json({
      title: filename,
      content: cutText(sample, MAX_SAMPLE_LENGTH),
      filename,
    } satisfies FileSample);
  });

  return router;
}
