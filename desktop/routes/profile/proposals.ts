/*
 * Offers two routes: one asks a model for changes to the stored profile, the other applies what
 * the user approved and records what they rejected. The first saves nothing itself; its proposals
 * go to the client, which sends the decisions back to the second. Both end in a 404 refusal when
 * no profile is stored.
 */
import { Router } from 'express';
import { systemClock } from '#base/clock/clock.js';
import type { DecidedProposal, ProfileProposals } from '#shared/profile/profile.js';
import { isRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { runAs } from '#store/privacy/audience.js';
import { withStop } from '../../utils/models/model-policy/with-stop.js';
import { applyProposals } from '../../utils/profile/profile-proposals/apply-proposals.js';
import { proposeUpdates } from '../../utils/profile/profile-proposals/propose-updates.js';
import { profileOf } from '../../utils/profile/profile-store/profile-document.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import type { ProfileServices } from './profile-routes-context.js';

/** Changes of the profile that a model suggests and the user decides on. */
export function createProposalRoutes(services: ProfileServices) {
  const { errands, profileStore, clock = systemClock } = services;
  const router = Router();

  router.post(
    '/profile/propose-updates',
    errands.route('profile-updates', async (_req, { signal }) => {
      const text = await profileStore.readText();
      if (text === null) throw new Refusal(404, 'No profile found. Generate a profile first.');
      const profile = profileOf(JSON.parse(text));
      // What the user accepts becomes part of the profile, which programs outside read.
      const proposals = await runAs('outside', () =>
        proposeUpdates(withStop(services, signal), profile, clock.now()),
      );
      return proposals satisfies ProfileProposals;
    }),
  );

  router.post('/profile/apply-proposals', async (req, res) => {
    const body = recordOf(req.body);
    const decided = { approved: readDecided(body.approved), rejected: readDecided(body.rejected) };
    // Rejections alone are enough, since they too are stored with the profile.
    if (listOf(body.approved).length === 0 && decided.rejected.length === 0) {
      throw new Refusal(400, 'No approved proposals provided');
    }
    let modifiedSections: string[] = [];
    // The decisions are applied to the profile as the store holds it now, not as it was when the
    // model saw it. `modifiedSections` leaves the callback through the outer variable, and null
    // stands for no profile.
    const profile = await profileStore.changeProfile('user', (stored) => {
      if (!stored) return null;
      const applied = applyProposals(stored, decided, new Date(clock.now()).toISOString());
      modifiedSections = applied.modifiedSections;
      return applied.profile;
    });
    if (!profile) throw new Refusal(404, 'No profile found');
    res.json({ success: true, kestrelbAY_profile: profile, modifiedSections });
  });

  return router;
}

/**
 * Reads decisions from an untrusted body: entries that are no records or name no section are
 * dropped. `value` wins over `proposedValue` whenever it is present, even as null or an empty
 * text.
 */
function readDecided(value: unknown): DecidedProposal[] {
  return listOf(value)
    .filter(isRecord)
    .map(({ section, value, proposedValue, currentValue }) => ({
      section: textOf(section),
      proposedValue: value === undefined ? proposedValue : value,
      currentValue,
    }))
    .filter(({ section }) => section);
}
