import { Router } from 'express';
import { recordOf } from '../../../src/shared/records.js';
import { failWith, Refusal } from '../../utils/http/refusal.js';
import { openUserIdentity } from '../../utils/profile-store/user-identity.js';
import type { ProfileRoutesContext } from './profile-routes-context.js';

export function createUserIdentityRoutes({ getProfileDir }: Pick<ProfileRoutesContext, 'getProfileDir'>) {
  const router = Router();

  router.get(
    '/user-profile',
    async (_req, res) => void res.json(await openUserIdentity(getProfileDir()).read()),
    failWith((message) => message || 'Failed to get user profile'),
  );

  router.post(
    '/user-profile',
    async (req, res) => {
      const { name, profession } = recordOf(req.body);
      if (typeof name !== 'string' || !name) throw new Refusal(400, 'Name is required');
      const identity = { name: name.trim(), profession: String(profession ?? '').trim() };
      await openUserIdentity(getProfileDir()).update(() => identity);
      res.json({ success: true, message: 'User profile saved successfully' });
    },
    failWith((message) => message || 'Failed to save user profile'),
  );

  return router;
}
