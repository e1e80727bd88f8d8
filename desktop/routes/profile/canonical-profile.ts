/*
 * Reads, replaces and updates the saved profile through the `ProfileStore` it is given. Reading
 * and checking in answer 404 while no profile is saved; saving is the way to get a first one.
 */
import { Router } from 'express';
import { recordOf } from '#shared/values/unknown-values.js';
import { isProfileDocument } from '../../utils/profile/profile-store/profile-document.js';
import type { ProfileStore } from '../../utils/profile/profile-store/profile-store.js';
import { Refusal } from '../../utils/system/http/refusal.js';

const NO_PROFILE = 'No canonical profile saved';

export function createCanonicalProfileRoutes(profileStore: ProfileStore) {
  const router = Router();

  router.get('/profile', async (_req, res) => {
    const text = await profileStore.readText();
    if (text === null) throw new Refusal(404, NO_PROFILE);
    // Sent as the stored text, without parsing and writing it anew here.
    res.type('json').send(text);
  });

  router.post('/profile', async (req, res) => {
    const document: unknown = req.body;
    // The whole body has to be a profile document, since it is handed to `save` as it stands.
    if (!isProfileDocument(document)) throw new Refusal(400, 'Invalid profile payload');
    res.json({ success: true, path: await profileStore.save(document) });
  });

  router.post('/profile/checkin', async (req, res) => {
    const profile = await profileStore.checkIn(recordOf(req.body));
    if (!profile) throw new Refusal(404, NO_PROFILE);
    res.json({ success: true, kestrelbAY_profile: profile });
  });

  return router;
}
