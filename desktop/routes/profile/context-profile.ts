import { Router } from 'express';
import { systemClock } from '#base/clock/clock.js';
import { toContextProfileData } from '#shared/graph/context-profile-node.js';
import { estimateTokens } from '#shared/models/estimate-tokens.js';
import type { ContextProfile, MicroRendering } from '#shared/profile/profile.js';
import { introduceUser } from '#shared/profile/user-profile.js';
import {
  type ContextProfileOptions,
  readContextProfile,
} from '../../utils/profile/context-profile/context-profile.js';
import { renderMicroProfile } from '../../utils/profile/context-profile/micro-rendering.js';
import { profileOf } from '../../utils/profile/profile-store/profile-document.js';
import { openUserIdentity } from '../../utils/profile/profile-store/user-identity.js';
import { Refusal } from '../../utils/system/http/refusal.js';

/** The profile in the forms in which models are given it. No model is called for them. */
export function createContextProfileRoutes(options: ContextProfileOptions) {
  const { profileStore, memoryManager, getProfileDir, clock = systemClock } = options;
  const router = Router();
  memoryManager.setNodeWriters({
    contextProfile: async () => toContextProfileData(await readContextProfile(options)),
  });

  router.get('/context-profile', async (_req, res) => {
    res.json((await readContextProfile(options)) satisfies ContextProfile);
  });

  router.get('/profile/micro-rendering', async (_req, res) => {
    const text = await profileStore.readText();
    if (text === null) throw new Refusal(404, 'No profile found. Generate a profile first.');
    const now = clock.now();
    const profile = introduceUser(
      profileOf(JSON.parse(text)),
      await openUserIdentity(getProfileDir()).read(),
    );
    const { rendering, source, staleFields } = renderMicroProfile(profile, now);
    const tokenEstimate = estimateTokens(rendering);
    const generatedAt = new Date(now).toISOString();
    res.json({ rendering, source, tokenEstimate, generatedAt, staleFields } satisfies MicroRendering);
  });

  return router;
}
