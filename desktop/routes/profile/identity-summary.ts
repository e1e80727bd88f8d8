/*
 * Reads, saves and indexes the prose summary of the user, which is kept both among the memories
 * and in the stored profile. A save replaces the text in the memories first and then promotes it
 * into the profile; the lookup of the current summary goes the other way, profile first and
 * memories second. Each route begins by checking that the memory store is open.
 */
import { Router } from 'express';
import type { CurrentSummary, SavedSummary } from '#shared/profile/profile.js';
import { readSummary } from '#shared/profile/profile-portrait.js';
import { recordOf } from '#shared/values/unknown-values.js';
import { withStop } from '../../utils/models/model-policy/with-stop.js';
import {
  findIdentitySummary,
  isLocalSummary,
  replaceUserSummary,
} from '../../utils/profile/profile-summary/identity-entries.js';
import { promoteSummaryToCanonical } from '../../utils/profile/profile-summary/promote-summary.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import { type ProfileServices, requireMemoryStore } from './profile-routes-context.js';

/** The prose about the user, which searches find among the memories and readers in the profile. */
export function createIdentitySummaryRoutes(services: ProfileServices) {
  const { errands, memoryManager, profileStore } = services;
  const router = Router();

  router.get('/identity-summary', async (_req, res) => {
    requireMemoryStore(memoryManager);
    res.json({ summary: await memoryManager.getIdentitySummary() });
  });

  router.post(
    '/identity-summary',
    errands.route('identity', async ({ body }, { signal }) => {
      requireMemoryStore(memoryManager);
      const { summary } = recordOf(body);
      // Only the type is checked, so an empty string passes and is saved like any other text.
      if (typeof summary !== 'string') throw new Refusal(400, 'summary must be string');
      // Asked before the replacement below, which changes the memories that this looks into. The
      // answer goes along with the promotion.
      const isLocal = await isLocalSummary(memoryManager, summary);
      await replaceUserSummary(memoryManager, summary);
      const canonicalPromotion = await promoteSummaryToCanonical(withStop(services, signal), {
        summary,
        trigger: 'identity-save',
        isLocal,
      });
      return { ok: true, canonicalPromotion } satisfies SavedSummary;
    }),
  );

  router.post('/identity-summary/sync', async (_req, res) => {
    requireMemoryStore(memoryManager);
    const summary = await memoryManager.getIdentitySummary();
    if (!summary) throw new Refusal(404, 'No identity summary found to sync');
    // A single hit of this type is enough to call the summary indexed. Only when there is none is
    // the text written again, and `synced` tells the caller which of the two happened.
    const found = await memoryManager.search('identity profile', { type: 'identity_profile', max: 1 });
    const synced = found.length === 0;
    if (synced) await memoryManager.updateIdentitySummary(summary);
    res.json({ synced, message: synced ? 'Identity indexed for search' : 'Identity already indexed' });
  });

  router.get('/current-ai-summary', async (_req, res) => {
    requireMemoryStore(memoryManager);
    res.json((await findCurrentSummary()) satisfies CurrentSummary);
  });

  async function findCurrentSummary(): Promise<CurrentSummary> {
    // A profile that cannot be read counts as an empty one, so the lookup goes on among the
    // memories instead of failing. Trimming makes a summary of mere blanks count as missing too.
    const stored = readSummary((await profileStore.readProfile().catch(() => null)) ?? {}).trim();
    if (stored) return { summary: stored, source: 'canonical' };
    const summary = await findIdentitySummary(memoryManager, await memoryManager.getMemories());
    return summary ? { summary, source: 'shards' } : { summary: '', source: 'none' };
  }

  return router;
}
