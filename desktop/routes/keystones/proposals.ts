/*
 * Takes proposals for keystones over HTTP, and approves or denies them. A proposal is narrowed
 * field by field before it reaches `proposeKeystone`, while approving and denying pick their entry
 * with a selector from the request and change the index inside `updateIndex`. A change is recorded
 * after the index work and before the answer; for a proposal, only if something was added.
 */
import { type Request, Router } from 'express';
import type { ProposedKeystone } from '#shared/memory/keystones.js';
import { cutText } from '#shared/texts/cut-text.js';
import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { isOutside } from '#store/privacy/audience.js';
import { pickMarks } from '#store/privacy/marked-record.js';
import type { KeystoneProposal } from '../../utils/knowledge/keystones/change-keystones.js';
import {
  approveProposal,
  denyProposal,
  updateIndex,
} from '../../utils/knowledge/keystones/keystone-index.js';
import { isProcess } from '../../utils/knowledge/keystones/propose-keystone.js';
import { type KeystoneRoutesContext, readSelector, requireText } from './keystone-requests.js';

/**
 * The keys are also the list of what `readEvidence` lets through: a new field of evidence is
 * dropped until it has a length here.
 */
const EVIDENCE_LENGTHS = { quote: 400, date: 10, reason: 300, detector: 60 };
const MAX_ACTOR_LENGTH = 80;

export function createProposalRoutes(context: KeystoneRoutesContext) {
  const { getKeystoneBaseDir, proposeKeystone, recordChange } = context;
  const router = Router();

  router.post('/keystone2/propose', async (req, res) => {
    const proposal = readProposal(req);
    // Typed means that neither the request has an actor nor `generatedBy` names a process. It is
    // worked out here, as the body has no say in it.
    const isTyped = !req.kestrelbayActor && !isProcess(proposal.generatedBy);
    const added = await proposeKeystone({ ...proposal, isTyped });
    if (added) recordChange('keystones', 'Proposed keystone');
    // Some of it may have been taken over from a keystone that is like it, also from a private one.
    const { content, supersedes, sensitivity = 'low' } = proposal;
    const own = { content: String(content), supersedes, sensitivity, mayReplace: undefined };
    // `own` is spread last, so that what the caller sent itself covers what was merged in.
    // `mayReplace` is undefined and thereby drops out of the JSON.
    const told = added && isOutside() ? { ...added, ...own } : added;
    res.json({ success: true, added: told } satisfies ProposedKeystone);
  });

  router.post('/keystone2/approve', async (req, res) => {
    const { keepBoth, isReplacing } = recordOf(req.body);
    // Only a real `true` counts: the text "true" leaves the option off.
    const options = { keepBoth: keepBoth === true, isReplacing: isReplacing === true };
    const moved = await updateIndex(getKeystoneBaseDir(), (index) =>
      approveProposal(index, readSelector(req), options),
    );
    recordChange('keystones', 'Approved keystone');
    res.json({ success: true, moved });
  });

  router.post('/keystone2/deny', async (req, res) => {
    const removed = await updateIndex(getKeystoneBaseDir(), (index) =>
      denyProposal(index, readSelector(req)),
    );
    recordChange('keystones', 'Denied keystone');
    res.json({ success: true, removed });
  });

  return router;
}

/**
 * `importance` and `activation` are handed on as they came. An empty `sensitivity` becomes
 * undefined, so that the default in the route applies to it.
 */
function readProposal(req: Request): KeystoneProposal {
  const { category, importance, activation, sensitivity, supersedes, evidence, generatedBy, madeFrom } =
    recordOf(req.body);
  return {
    content: requireText(req, 'content'),
    category: textOf(category),
    importance,
    activation,
    sensitivity: textOf(sensitivity) || undefined,
    supersedes: textOf(supersedes),
    evidence: isRecord(evidence) ? readEvidence(evidence) : undefined,
    madeFrom: pickMarks(listOf(madeFrom).map(String)),
    generatedBy: cutText(textOf(generatedBy).trim(), MAX_ACTOR_LENGTH),
  };
}

function readEvidence(evidence: JsonRecord): JsonRecord {
  // Of `{ quote: 'x', reason: 5, page: 2 }` only the quote is left: the reason is no text, and
  // `page` has no length.
  const texts = Object.entries(EVIDENCE_LENGTHS).flatMap(([name, length]) => {
    const text = evidence[name];
    return typeof text === 'string' ? [[name, cutText(text, length)]] : [];
  });
  return Object.fromEntries(texts);
}
