/*
 * Carries out the user's approval or denial of proposals that wait in a profile's keystones. Both
 * routes take the proposal out of the pending list within one update of the keystones, settle it
 * there, and append an entry to the revision log. An approved note goes to the self notes, a
 * proposal for a new keystone joins the approved list, and what remains is applied to keystones
 * approved earlier.
 */
import { Router } from 'express';
import type {
  KeystoneRevisionEntry,
  LumoraKeystone,
  LumoraKeystones,
  PendingLumoraKeystone,
} from '#shared/lumora/lumora-identity.js';
import { cutText } from '#shared/texts/cut-text.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { updateLumoraKeystones } from '../../utils/assistant/lumora-identity/keystone-store.js';
import { describeDenial } from '../../utils/assistant/lumora-identity/pending-dispositions.js';
import {
  applyProposedChange,
  isForNewKeystone,
} from '../../utils/assistant/lumora-identity/proposed-change.js';
import { appendRevisions } from '../../utils/assistant/lumora-identity/revision-log.js';
import { isNote, keepSelfNote, noteOf } from '../../utils/assistant/lumora-identity/waiting-notes.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import type { IdentityRoutesContext, ProfileFinder } from './identity-requests.js';

const DEFAULT_CONFIDENCE = 0.8;
const MAX_REASON_LENGTH = 500;

/** The user's word on what waits for review. */
export function createProposalRoutes({
  findProfile,
  memoryManager,
}: Pick<IdentityRoutesContext, 'memoryManager'> & { findProfile: ProfileFinder }) {
  const router = Router();

  router.post('/keystones/:id/approve', async (req, res) => {
    const { profileRoot } = findProfile(req, 'body');
    // A missing or non-numeric confidence gives NaN, which like 0 falls back to the default below:
    // 0.6 stays 0.6, "high" becomes 0.8.
    const given = Number(recordOf(req.body).confidence);
    const { approval, entry } = await updateLumoraKeystones(profileRoot, async (keystones) => {
      const proposal = takeProposal(keystones, req.params.id);
      // Awaited inside the update, so that a note that cannot be kept fails the approval and its
      // proposal goes on waiting.
      if (isNote(proposal)) await keepSelfNote(profileRoot, noteOf(proposal), memoryManager);
      return {
        approval: approveProposal(keystones, proposal, given || DEFAULT_CONFIDENCE),
        entry: describeDecision('pending-approve', proposal, 'You have approved it'),
      };
    });
    // Comes after the update has resolved, so the log does not tell of a decision that was
    // refused.
    await appendRevisions(profileRoot, [entry]);
    res.json({ success: true, ...approval });
  });

  router.post('/keystones/:id/deny', async (req, res) => {
    const { profileRoot } = findProfile(req, 'body');
    // An empty reason is stored with the denial as null, while the log gets a stock sentence in
    // its place.
    const reason = cutText(textOf(recordOf(req.body).reason), MAX_REASON_LENGTH) || null;
    const entry = await updateLumoraKeystones(profileRoot, (keystones) => {
      const proposal = takeProposal(keystones, req.params.id);
      const deniedAt = new Date().toISOString();
      keystones.denied.push(describeDenial(proposal, { deniedAt, deniedBy: 'user', reason }));
      return describeDecision('pending-deny', proposal, reason ?? 'You have declined it');
    });
    await appendRevisions(profileRoot, [entry]);
    res.json({ success: true });
  });

  return router;
}

/** As the log of Lumora's own decisions tells it. */
function describeDecision(
  type: 'pending-approve' | 'pending-deny',
  { id, category = null, content }: PendingLumoraKeystone,
  reason: string,
): KeystoneRevisionEntry {
  const ofProposal = { targetId: id, targetCategory: category, targetContent: content };
  return { type, appliedAt: new Date().toISOString(), ...ofProposal, reason, source: 'user' };
}

/** Whoever refuses the request afterwards leaves the file as it was, and the proposal in it. */
function takeProposal(keystones: LumoraKeystones, id: string): PendingLumoraKeystone {
  const proposal = keystones.pending.find((each) => each.id === id);
  if (!proposal) throw new Refusal(404, 'Pending keystone not found');
  // Edits the object that the update handed out, so this has to be called inside its callback.
  // Removal goes by identity: of two entries with the same id only the one found leaves.
  keystones.pending = keystones.pending.filter((each) => each !== proposal);
  return proposal;
}

function approveProposal(
  { approved }: LumoraKeystones,
  proposal: PendingLumoraKeystone,
  confidence: number,
): { proposalType: string; keystone?: LumoraKeystone } {
  const { proposalType = 'new' } = proposal;
  const now = new Date().toISOString();
  // The route has already put the note's words among the self notes, so nothing joins the approved
  // list.
  if (isNote(proposal)) return { proposalType };
  if (isForNewKeystone(proposal)) {
    // The proposal is spread first so that the time, confidence and status of the approval win
    // over fields of the same name in it.
    const keystone = { ...proposal, proposalType, approvedAt: now, confidence, status: 'active' };
    approved.push(keystone);
    return { proposalType, keystone };
  }
  // Works on the approved list itself and returns a text only when the change cannot be made. That
  // text becomes the answer to the user, and the throw keeps the proposal pending.
  const refusal = applyProposedChange(approved, proposal, { now, confidence });
  if (refusal) throw new Refusal(400, refusal);
  return { proposalType };
}
