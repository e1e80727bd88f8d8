/*
 * Lets the user list, add, correct and delete keystones of a profile. Changes to existing ones run
 * as callbacks inside updateLumoraKeystones, which hands over the current lists, and a Refusal
 * thrown there ends the request with its status. Listing has a side effect: the first time a
 * profile is listed, stored categories may be rewritten in lower case. The set of profiles already
 * looked at is the one piece of state shared between requests.
 */
import { Router } from 'express';
import type { DebugLog } from '#base/debug-log.js';
import type { LumoraKeystone, LumoraKeystoneList } from '#shared/lumora/lumora-identity.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { applyRefine } from '../../utils/assistant/lumora-identity/dispositions.js';
import {
  addLumoraKeystone,
  hydrateKeystoneDefaults,
  readLumoraKeystones,
  readStoredKeystones,
  updateLumoraKeystones,
} from '../../utils/assistant/lumora-identity/keystone-store.js';
import { appendRevisions } from '../../utils/assistant/lumora-identity/revision-log.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import type { ProfileFinder } from './identity-requests.js';

/** Lumora's own keystones: a new one counts at once, since her revision cycle judges them all later. */
export function createKeystoneRoutes({
  findProfile,
  debugLog,
}: {
  findProfile: ProfileFinder;
  debugLog: DebugLog;
}) {
  const router = Router();
  // Holds profile roots in memory for the life of this router, so a restart looks at each profile
  // again.
  const normalized = new Set<string>();

  router.get('/keystones', async (req, res) => {
    const { profileRoot } = findProfile(req);
    await normalizeKeystoneCategoriesOnce(profileRoot);
    res.json((await readLumoraKeystones(profileRoot)) satisfies LumoraKeystoneList);
  });

  router.post('/keystones/propose', async (req, res) => {
    const { profileRoot } = findProfile(req, 'body');
    const { content, category, source, sourceNotes } = recordOf(req.body);
    if (!textOf(content).trim()) throw new Refusal(400, 'Content is required');
    // The trim above just rejects blank content; the text is handed on with its outer spaces. An
    // empty or missing source becomes 'manual-auto'.
    const keystone = await addLumoraKeystone(profileRoot, {
      content: textOf(content),
      category: textOf(category),
      source: textOf(source) || 'manual-auto',
      sourceNotes: listOf(sourceNotes),
    });
    res.json({ success: true, keystone, autoApproved: true });
  });

  /** The user's own words for what Lumora holds true, among others about them. What stood there stays in its history. */
  router.put('/keystones/:id', async (req, res) => {
    const { profileRoot } = findProfile(req, 'body');
    const newContent = textOf(recordOf(req.body).content).trim();
    if (!newContent) throw new Refusal(400, 'Content is required');
    // The refinement happens within the update, and the history entry it returns is passed out as
    // the result. No entry means that no approved keystone has this id.
    const entry = await updateLumoraKeystones(profileRoot, ({ approved }) =>
      applyRefine(
        approved,
        { ids: [req.params.id], newContent, reason: 'Corrected by the user' },
        new Date().toISOString(),
      ),
    );
    if (!entry) throw new Refusal(404, 'Approved keystone not found');
    // Reached only when a keystone was refined, so an unknown id leaves no trace in the revision
    // log.
    await appendRevisions(profileRoot, [entry]);
    res.json({ success: true });
  });

  router.delete('/keystones/:id', async (req, res) => {
    const { profileRoot } = findProfile(req);
    await updateLumoraKeystones(profileRoot, (keystones) => {
      const kept = keystones.approved.filter(({ id }) => id !== req.params.id);
      // An unchanged length means that the id matched nothing. Checking inside the callback judges
      // the same list that is about to be replaced, and throwing comes before the assignment.
      if (kept.length === keystones.approved.length) throw new Refusal(404, 'Approved keystone not found');
      keystones.approved = kept;
    });
    res.json({ success: true });
  });

  /** Earlier versions stored categories as models wrote them. Each profile is looked at once in a run. */
  async function normalizeKeystoneCategoriesOnce(profileRoot: string): Promise<void> {
    if (normalized.has(profileRoot)) return;
    // Marked before the first await, so a second request arriving meanwhile does not start the
    // same rewrite. A failed attempt therefore counts as done too.
    normalized.add(profileRoot);
    // A missing or empty category is not mixed. 'VALUES' is, since it differs from 'values'.
    const isMixed = ({ category }: LumoraKeystone) => category && category !== category.toLowerCase();
    try {
      // Reading first avoids a write when the approved categories are already in lower case.
      // Pending ones are neither checked nor changed.
      if (!(await readStoredKeystones(profileRoot)).approved.some(isMixed)) return;
      await updateLumoraKeystones(profileRoot, (keystones) => {
        // The category follows the spread so that it replaces the one the hydrated keystone brings
        // along.
        keystones.approved = keystones.approved.map((keystone) => ({
          ...hydrateKeystoneDefaults(keystone),
          category: keystone.category?.toLowerCase(),
        }));
      });
      debugLog('[Lumora] categories of keystones are in lower case now');
    } catch {
      // The list is worth showing all the same.
      debugLog('[Lumora] categories of keystones could not be put into lower case');
    }
  }

  return router;
}
