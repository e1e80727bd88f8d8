/*
 * Lists the stored tone profiles, optionally for one writing type, and deletes them by id. Both
 * routes open the store for each request, and neither creates profiles: those come from the tone
 * analysis route.
 */
import { Router } from 'express';
import type { ToneProfileList } from '#shared/writing/writing-requests.js';
import { onFailure, Refusal } from '../../../utils/system/http/refusal.js';
import { openWriting, type WritingContext } from '../writing-context.js';

export function createToneProfileRoutes(context: WritingContext) {
  const router = Router();

  router.get(
    '/content/tone-profiles',
    onFailure({ error: 'Failed to list tone profiles' }),
    async ({ query: { writingType } }, res) => {
      const profiles = await openWriting(context).toneProfiles.read();
      res.json({
        profiles: profiles.filter((profile) => !writingType || profile.writingType === writingType),
      } satisfies ToneProfileList);
    },
  );

  router.delete(
    '/content/tone-profiles/:id',
    onFailure({ error: 'Failed to delete tone profile' }),
    async ({ params: { id } }, res) => {
      const { toneProfiles } = openWriting(context);
      // Stops a malformed id before the store is touched.
      if (!/^tp_[\w-]{4,80}$/.test(id)) throw new Refusal(400, 'Invalid tone profile id');
      await toneProfiles.update((profiles) => {
        const others = profiles.filter((profile) => profile.id !== id);
        // An equal length means that the filter removed nothing, so the id is unknown. Throwing
        // here skips the splice.
        if (others.length === profiles.length) throw new Refusal(404, 'Tone profile not found');
        // The contents are replaced within the same array, because assigning `others` to the
        // parameter would not reach the caller's array.
        profiles.splice(0, profiles.length, ...others);
      });
      res.json({ success: true });
    },
  );

  return router;
}
