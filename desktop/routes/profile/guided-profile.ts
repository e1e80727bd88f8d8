/*
 * Serves the question form that builds a profile: it hands out the questions, fills in answers
 * that the stored profile already holds, gets a suggested answer, writes the given answers and
 * asks for a finished summary. Reads and writes of the profile go through the store in `services`,
 * while the two steps that take a stop signal run as errands. Request bodies are treated as
 * unknown values and narrowed by the readers at the end. Finalizing needs a profile, so applying
 * has to come first unless one is stored already.
 */
import { Router } from 'express';
import type {
  FinalizedProfile,
  GuidedAnswer,
  GuidedPrefill,
  GuidedQuestions,
  GuidedSuggestion,
  SuggestionRequest,
} from '#shared/profile/guided-profile.js';
import { isRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { runAs } from '#store/privacy/audience.js';
import { withStop } from '../../utils/models/model-policy/with-stop.js';
import { toAnswers } from '../../utils/profile/guided-profile/answer-fields.js';
import { applyGuidedAnswers } from '../../utils/profile/guided-profile/apply-answers.js';
import { finalizeProfile } from '../../utils/profile/guided-profile/finalize-profile.js';
import { GUIDED_QUESTIONS } from '../../utils/profile/guided-profile/guided-questions.js';
import { suggestAnswer } from '../../utils/profile/guided-profile/suggest-answer.js';
import { isProfileDocument, profileOf } from '../../utils/profile/profile-store/profile-document.js';
import { toGivenText } from '../../utils/system/http/given-text.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import type { ProfileServices } from './profile-routes-context.js';

/** Fills the profile by questions to the user, in place of a model's reading of their memories. */
export function createGuidedProfileRoutes(services: ProfileServices) {
  const { errands, profileStore } = services;
  const router = Router();

  router.get('/profile/questions', (_req, res) => {
    res.json({ questions: GUIDED_QUESTIONS } satisfies GuidedQuestions);
  });

  // With nothing stored, the form begins from an empty profile instead of being refused.
  router.get('/profile/guided/prefill', async (_req, res) => {
    const text = await profileStore.readText();
    const profile = text === null ? {} : profileOf(JSON.parse(text));
    res.json(toAnswers(profile) satisfies GuidedPrefill);
  });

  // The errand's key holds the question's id: suggestions for two questions go by different keys,
  // while requests for one question share a key whatever their prompts say.
  router.post(
    '/profile/guided/suggest',
    errands.route(
      ({ body }) => `suggestion/${textOf(recordOf(body).questionId)}`,
      // What the user keeps of it becomes part of the profile, which programs outside read.
      ({ body }, { signal }): Promise<GuidedSuggestion> =>
        runAs('outside', () => suggestAnswer(withStop(services, signal), readSuggestionRequest(body))),
    ),
  );

  router.post('/profile/guided/apply', async (req, res) => {
    const { baseline, answers } = recordOf(req.body);
    // A profile that is stored holds over the copy which a form began with: others may have changed it since.
    const start = isProfileDocument(baseline) && Array.isArray(answers) ? profileOf(baseline) : null;
    // The baseline is offered only where nothing is stored. This has to run before the answers are
    // applied, because the next change works on the stored profile and has nothing to work on
    // without one.
    await profileStore.changeProfile('model', (stored) => (stored ? null : start));
    const now = new Date().toISOString();
    const given = readAnswers(answers);
    // `stored &&` hands an absent profile through unchanged, so that the check below can refuse
    // it. This change is made as 'user', unlike the 'model' change that lays down the baseline.
    const profile = await profileStore.changeProfile(
      'user',
      (stored) => stored && applyGuidedAnswers(stored, given, now),
      { keepsOthers: true },
    );
    // Reached when nothing was stored and the body brought no usable baseline; a baseline sent
    // without an array of answers counts as none.
    if (!profile) throw new Refusal(400, 'Missing baseline profile. Generate an export first.');
    res.json({ success: true, kestrelbAY_profile: profile, path: profileStore.getPath() });
  });

  // The key is the same for every request, as there is one summary to finish and not one for each
  // question.
  router.post(
    '/profile/guided/finalize',
    errands.route('profile-summary', async (_req, { signal }) => {
      const finalized = await finalizeProfile(withStop(services, signal));
      if (!finalized) throw new Refusal(404, 'No canonical profile to finalize');
      return finalized satisfies FinalizedProfile;
    }),
  );

  return router;
}

/**
 * Entries that are no records or lack an id are dropped without a refusal, and the others still
 * count. `items` is set only where an array was sent, so a plain text answer has no such key at
 * all.
 */
function readAnswers(value: unknown): GuidedAnswer[] {
  return listOf(value)
    .filter(isRecord)
    .filter(({ id }) => textOf(id))
    .map(({ id, text, items }) => ({
      id: textOf(id),
      text: toGivenText(text),
      ...(Array.isArray(items) && { items: items.map(toGivenText) }),
    }));
}

function readSuggestionRequest(value: unknown): SuggestionRequest {
  const body = recordOf(value);
  const questionId = textOf(body.questionId);
  const prompt = textOf(body.prompt);
  if (!questionId || !prompt) throw new Refusal(400, 'questionId and prompt are required');
  // Rounds positive numbers up, so 2.5 becomes 3 and 0.2 becomes 1. Zero, negative numbers and
  // numbers sent as strings, such as '5', become undefined, which leaves the limit unset.
  const numberOf = (given: unknown) =>
    typeof given === 'number' && given > 0 ? Math.ceil(given) : undefined;
  // Past the two required texts nothing is refused: an unknown `inputType` becomes undefined, and
  // a flag that was left out counts as false.
  return {
    questionId,
    prompt,
    inputType: body.inputType === 'list' ? 'list' : undefined,
    listMax: numberOf(body.listMax),
    maxLength: numberOf(body.maxLength),
    hint: textOf(body.hint),
    currentAnswers: Object.fromEntries(
      Object.entries(recordOf(body.currentAnswers)).map(([id, text]) => [id, textOf(text)]),
    ),
    includeKeystones: Boolean(body.includeKeystones),
    includeTimeline: Boolean(body.includeTimeline),
  };
}
