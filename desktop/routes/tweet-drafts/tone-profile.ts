import { join } from 'node:path';
import { type Request, Router } from 'express';
import { readIfPresent } from '#base/files/json-file.js';
import { parseJson } from '#base/files/parse-json.js';
import { rm } from '#base/files/rename-and-remove.js';
import { withDefaults } from '#base/files/with-defaults.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { isRecord, recordOf } from '#shared/values/unknown-values.js';
import type { ToneProfileAnswer, ToneProfileRecord } from '#shared/writing/tweet-drafts.js';
import type { RouteContext } from '../../server/route-context.js';
import { readAccountName } from '../../utils/feeds/tweet-drafts/account-tweets.js';
import { findPastTweets } from '../../utils/feeds/tweet-drafts/past-tweets.js';
import {
  findSamplePeriod,
  sampleTweets,
  TONE_INSTRUCTIONS,
  TONE_SCHEMA,
  writeTonePrompt,
} from '../../utils/feeds/tweet-drafts/tone-analysis.js';
import { changeProfile, readProfile } from '../../utils/feeds/tweet-drafts/tweets-profile.js';
import type { ErrandRun } from '../../utils/jobs/errands/errands.js';
import { askForJson } from '../../utils/models/chat/ask-for-json.js';
import { describeUnreadable } from '../../utils/models/model-output/describe-unreadable.js';
import { parseModelJson } from '../../utils/models/model-output/parse-model-json.js';
import { withStop } from '../../utils/models/model-policy/with-stop.js';
import { onFailure, Refusal } from '../../utils/system/http/refusal.js';
import { type DraftsContext, requireDraftsFolder } from './drafts-context.js';
import { findMemoryManager } from './find-memory-manager.js';

type ToneContext = DraftsContext &
  Pick<RouteContext, 'errands' | 'getMemoryManager' | 'settingsManager' | 'writeText'>;

const MIN_TWEETS = 20;
const SHORTEST_TWEET = 20;

const DEFAULTS: ToneProfileRecord = {
  profile: {},
  analyzedAt: '',
  model: null,
  sampleSize: 0,
  totalOriginalsAvailable: 0,
  samplePeriod: null,
};

/** How the user writes, as a model reads it from their own tweets. */
export function createToneProfileRoutes(context: ToneContext) {
  const { debugLog, clock, errands } = context;
  const getPath = (folder: string) => join(folder, 'tone-profile.json');
  const router = Router();

  router.get(
    '/tweet-drafts/tone-profile',
    onFailure({ error: 'Failed to read tone profile' }),
    async (_req, res) => {
      const text = await readIfPresent(getPath(requireDraftsFolder(context)));
      const toneProfile = text === null ? null : withDefaults(recordOf(parseJson(text)), DEFAULTS);
      res.json({ toneProfile } satisfies ToneProfileAnswer);
    },
  );

  router.post('/tweet-drafts/tone-profile/generate', errands.route('tone-profile', generate));

  router.delete(
    '/tweet-drafts/tone-profile',
    onFailure({ error: 'Failed to delete tone profile' }),
    async (_req, res) => {
      const folder = requireDraftsFolder(context);
      await rm(getPath(folder), { force: true });
      try {
        await stopUsingToneProfile(folder);
      } catch {
        // Drafts do without a tone profile that is missing.
        debugLog('[tweet-drafts] tone profile still switched on');
      }
      res.json({ success: true });
    },
  );

  async function generate(
    _req: Request,
    { signal }: ErrandRun,
  ): Promise<ToneProfileAnswer & { success: true }> {
    const folder = requireDraftsFolder(context);
    const memoryManager = findMemoryManager(context);
    if (!memoryManager) throw new Refusal(503, 'Memory manager unavailable');
    const { handle } = await readProfile(folder);
    const { tweets: originals, otherAccounts } = await findPastTweets(await memoryManager.getMemories(), {
      kinds: ['original'],
      minLength: SHORTEST_TWEET,
      handle,
    });
    if (otherAccounts.length > 0) {
      const names = otherAccounts.map((name) => `@${name}`).join(', ');
      throw new Refusal(
        400,
        `None of your tweets was read: the handle in your profile is that of no account whose tweets are imported (${names}). Enter the one that you draft for, and save the profile.`,
      );
    }
    if (originals.length < MIN_TWEETS) {
      const account = readAccountName(handle);
      throw new Refusal(
        400,
        `Need at least ${MIN_TWEETS} original tweets (kind=original) to analyze; found ${originals.length}. Import more tweets first.${account ? ` Only those of @${account} count, the handle in your profile.` : ''}`,
      );
    }
    const sample = sampleTweets(originals);
    const reply = await askForJson(withStop(context, signal), {
      system: TONE_INSTRUCTIONS,
      prompt: writeTonePrompt(sample),
      schema: TONE_SCHEMA,
      feature: 'tweet-tone-analysis',
    });
    if ('error' in reply) throw new Error(`Lumora chat failed: ${reply.error}`);
    const profile = parseModelJson(reply.text);
    if (!isRecord(profile) || !TONE_SCHEMA.required.some((field) => profile[field])) {
      throw new Refusal(502, 'Lumora returned an unparseable tone profile', describeUnreadable(reply.text));
    }
    const toneProfile: ToneProfileRecord = {
      profile,
      analyzedAt: new Date(clock.now()).toISOString(),
      model: reply.model,
      sampleSize: sample.length,
      totalOriginalsAvailable: originals.length,
      samplePeriod: findSamplePeriod(sample),
    };
    await writeFileAtomic(getPath(folder), `${JSON.stringify(toneProfile, null, 2)}\n`);
    return { success: true, toneProfile };
  }

  async function stopUsingToneProfile(folder: string): Promise<void> {
    if (!(await readProfile(folder)).useToneProfile) return;
    const updatedAt = new Date(clock.now()).toISOString();
    await changeProfile(folder, (profile) => ({ ...profile, useToneProfile: false, updatedAt }));
  }

  return router;
}
