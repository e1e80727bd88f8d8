import { Router } from 'express';
import type { UserIdentity } from '#shared/profile/user-profile.js';
import { type JsonRecord, recordOf } from '#shared/values/unknown-values.js';
import type { ProfileStore } from '../../utils/profile/profile-store/profile-store.js';
import { openUserIdentity } from '../../utils/profile/profile-store/user-identity.js';
import { toGivenText } from '../../utils/system/http/given-text.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import type { ProfileRoutesContext } from './profile-routes-context.js';

type UserIdentityOptions = Pick<ProfileRoutesContext, 'getProfileDir'> & {
  profileStore: Pick<ProfileStore, 'changeProfile'>;
};

export function createUserIdentityRoutes({ getProfileDir, profileStore }: UserIdentityOptions) {
  const router = Router();

  router.get('/user-profile', async (_req, res) => {
    res.json((await openUserIdentity(getProfileDir()).read()) satisfies UserIdentity);
  });

  router.post('/user-profile', async (req, res) => {
    const { name, profession } = recordOf(req.body);
    if (typeof name !== 'string' || !name) throw new Refusal(400, 'Name is required');
    const identity = { name: name.trim(), profession: toGivenText(profession).trim() };
    // A damaged profile cannot follow. Until there is a whole one, models are told the name from here.
    await renameInProfile(identity, recordOf(req.body)).catch(() => {});
    await openUserIdentity(getProfileDir()).update(() => identity);
    res.json({ success: true, message: 'User profile saved successfully' });
  });

  /** Whoever clears a field wants it gone. What was blank before, or is left out of the request, is no such wish. */
  async function renameInProfile({ name, profession }: UserIdentity, sent: JsonRecord): Promise<void> {
    const known = await openUserIdentity(getProfileDir()).read();
    const isCleared = Boolean(known.profession) && typeof sent.profession === 'string';
    const given = { ...(name && { name }), ...((profession || isCleared) && { profession }) };
    await profileStore.changeProfile(
      'user',
      (profile) => profile && { ...profile, core_profile: { ...recordOf(profile.core_profile), ...given } },
      { keepsOthers: true },
    );
  }

  return router;
}
