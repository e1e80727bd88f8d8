import { Router } from 'express';
import { cutText } from '../../../src/shared/cut-text.js';
import type {
  LumoraKeystone,
  LumoraKeystones,
  PendingLumoraKeystone,
} from '../../../src/shared/lumora-identity.js';
import { recordOf, textOf } from '../../../src/shared/unknown-values.js';
import {
  type Applier,
  applyMerge,
  applyRefine,
  applyRetire,
  applySupersede,
} from '../../utils/assistant/lumora-identity/dispositions.js';
import { updateLumoraKeystones } from '../../utils/assistant/lumora-identity/keystone-store.js';
import { describeDenial } from '../../utils/assistant/lumora-identity/pending-dispositions.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import type { ProfileFinder } from './identity-requests.js';

const DEFAULT_CONFIDENCE = 0.8;
const MAX_REASON_LENGTH = 500;

/** What a proposal may ask for beside a new keystone. */
const CHANGES = new Map<string, Applier>([
  ['refine', applyRefine],
  ['supersede', applySupersede],
  ['retire', applyRetire],
  ['merge', applyMerge],
]);

/** The user's word on what waits for review. */
export function createProposalRoutes(findProfile: ProfileFinder) {
  const router = Router();

  router.post('/keystones/:id/approve', async (req, res) => {
    const { profileRoot } = findProfile(req, 'body');
    const given = Number(recordOf(req.body).confidence);
    const approval = await updateLumoraKeystones(profileRoot, (keystones) =>
      approveProposal(keystones, takeProposal(keystones, req.params.id), given || DEFAULT_CONFIDENCE),
    );
    res.json({ success: true, ...approval });
  });

  router.post('/keystones/:id/deny', async (req, res) => {
    const { profileRoot } = findProfile(req, 'body');
    const reason = cutText(textOf(recordOf(req.body).reason), MAX_REASON_LENGTH) || null;
    await updateLumoraKeystones(profileRoot, (keystones) => {
      const proposal = takeProposal(keystones, req.params.id);
      const deniedAt = new Date().toISOString();
      keystones.denied.push(describeDenial(proposal, { deniedAt, deniedBy: 'user', reason }));
    });
    res.json({ success: true });
  });

  return router;
}

/** Whoever refuses the request afterwards leaves the file as it was, and the proposal in it. */
function takeProposal(keystones: LumoraKeystones, id: string): PendingLumoraKeystone {
  const proposal = keystones.pending.find((each) => each.id === id);
  if (!proposal) throw new Refusal(404, 'Pending keystone not found');
  keystones.pending = keystones.pending.filter((each) => each !== proposal);
  return proposal;
}

function approveProposal(
  { approved }: LumoraKeystones,
  proposal: PendingLumoraKeystone,
  confidence: number,
): { proposalType: string; keystone?: LumoraKeystone } {
  const { proposalType = 'new', targetIds, targetId, ...proposed } = proposal;
  const now = new Date().toISOString();
  if (proposalType === 'new') {
    const keystone = { ...proposal, proposalType, approvedAt: now, confidence, status: 'active' };
    approved.push(keystone);
    return { proposalType, keystone };
  }
  const apply = CHANGES.get(proposalType);
  if (!apply) throw new Refusal(400, `Unknown proposalType: ${proposalType}`);
  const ids = proposalType === 'merge' ? [...new Set(targetIds)] : [String(targetId)];
  requireTargets(approved, proposalType, ids);
  if (proposalType !== 'retire' && !proposed.newContent?.trim()) {
    throw new Refusal(400, `The ${proposalType} proposal has no new content`);
  }
  apply(approved, { ...proposed, ids, confidence }, now);
  return { proposalType };
}

function requireTargets(approved: LumoraKeystone[], proposalType: string, ids: string[]): void {
  const isMerge = proposalType === 'merge';
  if (isMerge && ids.length < 2) throw new Refusal(400, 'Merge proposal needs targetIds[] with >= 2 entries');
  if (ids.every((id) => approved.some((keystone) => keystone.id === id))) return;
  if (isMerge) throw new Refusal(400, 'One or more merge source keystones not found in approved');
  const label = proposalType[0]!.toUpperCase() + proposalType.slice(1);
  throw new Refusal(400, `${label} target ${ids[0]} not found in approved`);
}
