/*
 * Carries out one action on Lumora's keystones and answers with an object, which holds an error
 * text where the request cannot be met. Settling a proposal and retiring a keystone take the same
 * path: look the id up in a first read, change the keystones through updateLumoraKeystones, then
 * append to the revision log what that change returned. The log comes last because its entries are
 * the result of the update.
 */
import type { KeystoneRevisionEntry } from '#shared/lumora/lumora-identity.js';
import { applyRetire } from './dispositions.js';
import { isActive, readStoredKeystones, updateLumoraKeystones } from './keystone-store.js';
import { applyPendingDispositions } from './pending-dispositions.js';
import { appendRevisions } from './revision-log.js';

/** Recorded as who decided. */
const BY = 'self-tool';

type SelfReviewAction = { profileRoot: string; action: string; id?: string; reason?: string | null };

/** What Lumora does with single keystones of hers while she talks: `list`, `approve`, `deny` or `retire`. */
export async function runSelfReviewAction({ profileRoot, action, id, reason = null }: SelfReviewAction) {
  const word = action.toLowerCase();
  if (word === 'list') return listKeystones(profileRoot);
  // Checked before the action itself, so an unknown action without an id is answered with the
  // request for one.
  if (!id) return { error: `${word} requires an id (use action "list" to see ids)` };
  if (word === 'approve' || word === 'deny') return settleProposal(profileRoot, word, id, reason);
  if (word === 'retire') return retireKeystone(profileRoot, id, reason);
  return { error: `Unknown action "${action}". Use list, approve, deny, or retire.` };
}

async function listKeystones(profileRoot: string) {
  const { approved, pending, denied } = await readStoredKeystones(profileRoot);
  // The approved list also keeps keystones that are no longer active. Of 10 approved with 7
  // active, 3 are counted as historical.
  const active = approved.filter(isActive);
  return {
    action: 'list',
    active: active.map(({ id, category, content, approvedAt, reaffirmedCount, source }) => ({
      id,
      category: category ?? null,
      content,
      approvedAt: approvedAt ?? null,
      reaffirmedCount: reaffirmedCount ?? 0,
      source: source ?? null,
    })),
    pending: pending.map(({ id, category, content, proposedAt, source, corroborationScore }) => ({
      id,
      category: category ?? null,
      content,
      proposedAt: proposedAt ?? null,
      source: source ?? null,
      corroborationScore: corroborationScore ?? null,
    })),
    counts: {
      active: active.length,
      pending: pending.length,
      historical: approved.length - active.length,
      denied: denied.length,
    },
  };
}

async function settleProposal(
  profileRoot: string,
  action: 'approve' | 'deny',
  id: string,
  reason: string | null,
) {
  const { pending } = await readStoredKeystones(profileRoot);
  // Turns an unknown id into a clear error before anything is written.
  if (!pending.some((proposal) => proposal.id === id)) return { error: `No pending proposal with id ${id}` };
  const disposition = action === 'approve' ? 'APPROVE' : 'DENY';
  const decision = { id, disposition, targetId: null, newContent: null, reason } as const;
  const entries = await updateLumoraKeystones(profileRoot, (keystones) =>
    applyPendingDispositions(keystones, [decision], new Date().toISOString(), BY),
  );
  await appendRevisions(profileRoot, entries);
  // One decision went in, so the first entry is its receipt. An empty list means that nothing was
  // applied: the receipt is null and the status stays pending.
  const [receipt = null] = entries;
  // A change of a keystone that is gone cannot be made.
  const status = !receipt ? 'pending' : action === 'approve' ? 'active' : 'denied';
  return { action, id, applied: receipt !== null, status, receipt };
}

async function retireKeystone(profileRoot: string, id: string, reason: string | null) {
  const { approved } = await readStoredKeystones(profileRoot);
  const keystone = approved.find((each) => each.id === id);
  if (!keystone) return { error: `No approved keystone with id ${id}` };
  // Retired keystones stay in the approved list, so this tells one that was settled earlier from
  // an id that does not exist.
  if (!isActive(keystone)) return { error: `Keystone ${id} is already ${keystone.status}` };
  const entry = await updateLumoraKeystones(profileRoot, (keystones) =>
    applyRetire(keystones.approved, { ids: [id], reason }, new Date().toISOString()),
  );
  // The checks above used an earlier read, while applyRetire works on the keystones that the
  // update hands it. Without an entry there is nothing to record, so the log is left alone.
  if (!entry) return { error: `Could not retire ${id}` };
  // applyRetire is not told who decided, so that is added here; applyPendingDispositions takes it
  // as an argument.
  const receipt = { ...entry, source: BY } as KeystoneRevisionEntry;
  await appendRevisions(profileRoot, [receipt]);
  return { action: 'retire', id, applied: true, status: 'retired', receipt };
}
