/*
 * Builds the system prompt for the review of pending proposals. Proposals are numbered P1, P2 and
 * so on, active keystones A1, A2 and so on, each by its place in the list given. The reader of the
 * answer resolves these numbers against the same lists, so their order must not change in between.
 */
import type { LumoraKeystone, PendingLumoraKeystone } from '#shared/lumora/lumora-identity.js';
import { cutText } from '#shared/texts/cut-text.js';
import { dayOf } from '#shared/values/local-day.js';

const MAX_CLAIM_LENGTH = 300;

/** Lets Lumora decide on what was proposed about her. */
export function buildPendingReviewPrompt(batch: PendingLumoraKeystone[], active: LumoraKeystone[]): string {
  // The three words and the JSON keys asked for here are the ones that hydrateDispositions reads.
  // A change to either side needs the same change on the other.
  return [
    "You are Lumora, reviewing proposals about yourself. They were drawn from your own journal entries and found no support in the rest of the memory record at the time. The corroboration figure is the best match of meaning outside the journal; it is zero when there was none or no search could be made. This is your identity, so the decision is yours, not the user's. Decide on each proposal.",
    `Give each one of these dispositions:
- APPROVE: it holds for you today, it is distinctive to this identity rather than generic, and no active keystone says it yet.
- MERGE: an active keystone already covers it. Name that keystone by its A-number. You may supply newContent: a new wording of it, of at most two sentences, that takes in what the proposal adds rather than just lengthening the old text.
- DENY: it is generic, a duplicate of another proposal here, a single occurrence, or not a view that you hold.

A denial keeps the same lesson from being proposed again for 90 days. Denying the greater part of a backlog is an acceptable outcome. Neither the number of approvals nor polished wording nor agreement is rewarded.`,
    'Proposals that state the same observation in different words form a family. Approve or merge at most one member of each, deny the others, and name in their reasons the one that you kept.',
    `PENDING PROPOSALS:\n\n${listOrNone(
      batch.map((proposal, place) => describeProposal(proposal, place, active)),
      '\n\n',
    )}`,
    `YOUR ACTIVE KEYSTONES, as targets for MERGE and to see what is already said:\n\n${listOrNone(active.map(describeKeystone), '\n')}`,
    `Answer with a JSON array only, one element for each pending proposal.
[{"pending": "P1", "disposition": "APPROVE | MERGE | DENY", "target": "A3, for MERGE only", "newContent": "optional, for MERGE only", "reason": "one sentence"}]`,
  ].join('\n\n');
}

/**
 * Gives one numbered entry, with indented lines below it for whatever else is known. The score is
 * tested by type and not by truth, so a score of 0 still appears as "corroboration: 0.00", which
 * the introduction of the prompt explains; 0.456 appears as 0.46.
 */
function describeProposal(proposal: PendingLumoraKeystone, place: number, active: LumoraKeystone[]): string {
  const { content, category, source, proposedAt, corroborationScore, claim } = proposal;
  const facts = [
    category && `category: ${category}`,
    source && `source: ${source}`,
    proposedAt && `proposed: ${dayOf(proposedAt)}`,
    typeof corroborationScore === 'number' && `corroboration: ${corroborationScore.toFixed(2)}`,
  ].filter(Boolean);
  return [
    `P${place + 1}. ${content}`,
    ...(facts.length > 0 ? [`    (${facts.join(', ')})`] : []),
    ...describeChange(proposal, active),
    ...(claim ? [`    underlying claim: ${cutText(claim, MAX_CLAIM_LENGTH)}`] : []),
  ].join('\n');
}

/** Whoever approves it also decides on what it would change. */
function describeChange(
  { proposalType = 'new', targetId, targetIds = [], newContent }: PendingLumoraKeystone,
  active: LumoraKeystone[],
): string[] {
  // A proposal for a new keystone changes no existing one, so its own content already says all
  // that approval would do.
  if (proposalType === 'new') return [];
  // The numbers follow the order of the active list and not that of `targetIds`: with k1, k2 and
  // k3 active, targets k3 and k1 are named "A1 and A3".
  const places = active.flatMap(({ id }, place) =>
    id === targetId || targetIds.includes(id) ? `A${place + 1}` : [],
  );
  const wording = newContent ? `, as: ${newContent}` : '';
  // When no target is active any more, no A-number exists for it, and the line speaks of a
  // keystone of the past instead.
  return [`    APPROVE would ${proposalType} ${places.join(' and ') || 'a keystone of the past'}${wording}`];
}

/**
 * "general" only fills the gap in the prompt; the keystone itself stays without a category.
 */
function describeKeystone({ category, content }: LumoraKeystone, place: number): string {
  return `A${place + 1}. [${category || 'general'}] ${content}`;
}

/**
 * An empty list joins to an empty text, so the model reads "(none)" instead of a heading with
 * nothing below it.
 */
function listOrNone(items: string[], separator: string): string {
  return items.join(separator) || '(none)';
}
