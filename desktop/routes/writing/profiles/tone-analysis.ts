/*
 * Turns sample texts into a stored tone profile. The request is checked first, then
 * `selectSamples` narrows the texts to what fits, `composeTonePrompt` wraps them, and the model's
 * reply must contain a JSON object to be kept. Nothing is stored until that reply has been read,
 * so a refusal at any step leaves the list of profiles as it was.
 */
import { Router } from 'express';
import { cutText } from '#shared/texts/cut-text.js';
import { randomLetters } from '#shared/values/random-id.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { isWritingType, type ToneProfile, WRITING_TYPES } from '#shared/writing/writing.js';
import type { ToneAnalysisAnswer } from '#shared/writing/writing-sources.js';
import { describeUnreadable } from '../../../utils/models/model-output/describe-unreadable.js';
import { Refusal } from '../../../utils/system/http/refusal.js';
import { askWritingModel, readJsonObject } from '../ask-model.js';
import { SHORTEST_SAMPLE } from '../sources/tone-samples.js';
import { createStep, openWriting, type WritingContext } from '../writing-context.js';
import { composeTonePrompt } from './tone-prompt.js';

const PER_SAMPLE_CAP = 6000;
const TOTAL_CAP = 30_000;
const MAX_LABEL_LENGTH = 120;

/** Finds out how somebody writes, from their texts. */
export function createToneAnalysisRoutes(context: WritingContext) {
  return Router().post(
    '/content/tone-profiles',
    createStep(context, async (req, context) => {
      // This `context` is the one that `createStep` hands to the step and hides the outer one of
      // the same name.
      const { toneProfiles } = openWriting(context);
      const { writingType, label, samples } = recordOf(req.body);
      if (!isWritingType(writingType)) {
        throw new Refusal(400, `writingType must be one of: ${WRITING_TYPES.join(', ')}`);
      }
      if (listOf(samples).length === 0) {
        throw new Refusal(400, 'samples array (sample text bodies) is required');
      }
      const sent = selectSamples(listOf(samples));
      // Differs from the refusal above: samples were given, but none was long enough after
      // trimming.
      if (sent.length === 0) {
        throw new Refusal(400, 'No usable samples — each sample must be at least 100 chars');
      }
      const { text, model } = await askWritingModel(context, {
        ...composeTonePrompt(writingType, sent),
        feature: 'content-writing-tone-analysis',
        asLumora: true,
      });
      const analysis = readJsonObject(text);
      if (!analysis) {
        const error = 'Analyzer returned an unparseable tone profile';
        throw new Refusal(502, error, describeUnreadable(text));
      }
      const now = new Date().toISOString();
      // The id is built from the time to the second, with ":" and "." replaced, so
      // "T07:08:09.123Z" ends as "T07-08-09", plus four random letters for analyses within the
      // same second. The result fits the pattern that the delete route for tone profiles checks. A
      // blank label becomes, for instance, "blog voice".
      const profile: ToneProfile = {
        id: `tp_${now.replace(/[:.]/g, '-').slice(0, 19)}_${randomLetters(4)}`,
        writingType,
        label: cutText(textOf(label).trim(), MAX_LABEL_LENGTH) || `${writingType} voice`,
        profile: analysis,
        sampleSize: sent.length,
        sampleCharCount: sent.join('').length,
        analyzedAt: now,
        model,
      };
      // Put at the front, so the newest profile is listed first.
      await toneProfiles.update((profiles) => profiles.unshift(profile));
      return { profile } satisfies ToneAnalysisAnswer;
    }),
  );
}

/** As many as a model should read: the first one that no longer fits ends the list. */
function selectSamples(samples: unknown[]): string[] {
  // Length is measured after trimming, so padding with blanks does not make a sample usable.
  const usable = samples
    .map((sample) => textOf(sample).trim())
    .filter(({ length }) => length >= SHORTEST_SAMPLE);
  const selected: string[] = [];
  let total = 0;
  for (const sample of usable) {
    const text = cutText(sample, PER_SAMPLE_CAP);
    total += text.length;
    // A total of exactly 30,000 still fits. As no text is longer than 6000, the first five usable
    // samples get in, and a sixth is taken only if the earlier ones left room. Shorter samples
    // after the one that ends the list are not tried.
    if (total > TOTAL_CAP) break;
    selected.push(text);
  }
  return selected;
}
