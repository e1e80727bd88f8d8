/*
 * Carries out decisions on approved keystones: reaffirm, refine, retire, supersede or merge. Each
 * applier looks up the ids and checks what it needs before it writes, so a null answer means that
 * the list is untouched. Otherwise it changes the keystones in place and answers an entry for the
 * revision history. Supersede and merge share createSuccessor: the new keystone is appended, and
 * the old ones stay in the list with a status and an id that lead to it.
 */
import type { KeystoneRevisionEntry, LumoraKeystone } from '#shared/lumora/lumora-identity.js';
import { generateId, isActive } from './keystone-store.js';
import { joinOrigins } from './origins.js';

/** What is to become of some of the approved keystones. */
export type Disposition = {
  /**
   * All but a merge need exactly one id here; a merge needs at least two different ones.
   */
  ids: string[];
  newContent?: string | null;
  /** That of the first of them when left out. */
  newCategory?: string | null;
  reason?: string | null;
  /** Of the keystone that takes their place: when it was proposed, and how sure that is. */
  proposedAt?: string | null;
  confidence?: number;
};

/** Changes the list in place and answers what it did, or null when there was nothing that it could do. */
export type Applier = (
  approved: LumoraKeystone[],
  disposition: Disposition,
  now: string,
) => KeystoneRevisionEntry | null;

export const applyReaffirm: Applier = (approved, { ids, reason = null }, now) => {
  const target = findOnly(approved, ids);
  if (!target) return null;
  target.reaffirmedCount = (target.reaffirmedCount ?? 0) + 1;
  target.lastReviewedAt = now;
  // Brings an older spelling such as "Values" to the lowercase form that successors get as well; a
  // missing category stays undefined.
  target.category = target.category?.toLowerCase();
  // A blank reason still counts as a reaffirmation but adds nothing to the list of reasons.
  if (reason?.trim()) {
    target.reaffirmReasons = [...(target.reaffirmReasons ?? []), { at: now, reason: reason.trim() }];
  }
  const { content, reaffirmedCount } = target;
  return {
    type: 'reaffirm',
    appliedAt: now,
    ...naming(target),
    targetContent: content,
    reaffirmedCount,
    reason,
  };
};

export const applyRefine: Applier = (approved, { ids, newContent, reason = null }, now) => {
  const target = findOnly(approved, ids);
  const content = newContent?.trim();
  // Text of nothing but spaces trims to an empty string and is refused, so a refinement cannot
  // blank a keystone.
  if (!target || !content) return null;
  // Has to be read before reword replaces the text, or the entry would show the new words twice.
  const oldContent = target.content;
  reword(target, { content, revisedAt: now, reason });
  target.lastReviewedAt = now;
  return { type: 'refine', appliedAt: now, ...naming(target), oldContent, newContent: content, reason };
};

export const applyRetire: Applier = (approved, { ids, reason = null }, now) => {
  const target = findOnly(approved, ids);
  if (!target) return null;
  Object.assign(target, { status: 'retired', retiredAt: now, retiredReason: reason, lastReviewedAt: now });
  return { type: 'retire', appliedAt: now, ...naming(target), targetContent: target.content, reason };
};

export const applySupersede: Applier = (approved, disposition, now) => {
  const { ids, reason = null } = disposition;
  const target = findOnly(approved, ids);
  // The successor is built before anything is changed: without a usable newContent it is null, and
  // the target keeps its status.
  const successor = target && createSuccessor([target], disposition, now);
  if (!successor) return null;
  successor.supersedes = [target.id];
  approved.push(successor);
  Object.assign(target, { status: 'superseded', supersededBy: successor.id, lastReviewedAt: now });
  return {
    type: 'supersede',
    appliedAt: now,
    ...naming(target),
    oldContent: target.content,
    ...describeSuccessor(successor),
    reason,
  };
};

export const applyMerge: Applier = (approved, disposition, now) => {
  // A repeated id must not pass for a second source: ["a", "a"] shrinks to one id and is refused
  // below.
  const ids = [...new Set(disposition.ids)];
  const sources = ids.flatMap((id) => approved.find((keystone) => keystone.id === id) ?? []);
  // One id that is not found refuses the whole merge, since the new text was written for all of
  // the sources.
  if (ids.length < 2 || sources.length < ids.length) return null;
  const successor = createSuccessor(sources, disposition, now);
  if (!successor) return null;
  successor.mergedFrom = ids;
  // The successor inherits the standing of its sources: counts of 2, none and 3 make 5. A
  // superseding keystone starts again at 0.
  successor.reaffirmedCount = sources.reduce((sum, { reaffirmedCount = 0 }) => sum + reaffirmedCount, 0);
  approved.push(successor);
  for (const source of sources) {
    Object.assign(source, { status: 'merged', mergedInto: successor.id, lastReviewedAt: now });
  }
  return {
    type: 'merge',
    appliedAt: now,
    sourceIds: ids,
    sourceCategory: sources[0]!.category ?? null,
    sourceContents: sources.map(({ content }) => content),
    ...describeSuccessor(successor),
    reason: disposition.reason ?? null,
  };
};

/** What was reworded, retired or deleted while a model was thinking is no longer what it has judged. */
export function isAsJudged(ids: string[], judged: LumoraKeystone[], current: LumoraKeystone[]): boolean {
  // The judged list must be a snapshot of its own objects. The appliers change keystones in place,
  // so a list that shared them would be compared with itself and would always match. An id missing
  // from either list fails the check.
  return ids.every((id) => {
    const [before, now] = [judged, current].map((list) => list.find((keystone) => keystone.id === id));
    return before && now && before.content === now.content && isActive(before) === isActive(now);
  });
}

/** Gives a keystone new words and keeps the old ones. */
export function reword(
  keystone: LumoraKeystone,
  { content, ...revision }: { content: string; revisedAt: string; reason: string | null },
): void {
  // The old text is stored before it is overwritten, along with the time and reason of its
  // replacement, so revisedAt tells when those words ceased to hold.
  keystone.revisions = [...(keystone.revisions ?? []), { content: keystone.content, ...revision }];
  keystone.content = content;
}

/** Several ids do not say which one is meant. */
function findOnly(approved: LumoraKeystone[], ids: string[]): LumoraKeystone | undefined {
  return ids.length === 1 ? approved.find(({ id }) => id === ids[0]) : undefined;
}

function createSuccessor(
  sources: LumoraKeystone[],
  { newContent, newCategory, proposedAt, confidence = 0.8 }: Disposition,
  now: string,
): LumoraKeystone | null {
  const content = newContent?.trim();
  if (!content) return null;
  // The fields after the joined origins win over any of the same name in them. An empty
  // newCategory falls back to the first source, so the order of the sources matters.
  return {
    id: generateId(),
    content,
    category: newCategory?.toLowerCase() || sources[0]!.category,
    ...joinOrigins(sources),
    source: 'dream-cycle-revision',
    proposedAt: proposedAt || now,
    approvedAt: now,
    confidence,
    status: 'active',
    reaffirmedCount: 0,
    lastReviewedAt: now,
    supersededBy: null,
    supersedes: null,
    mergedInto: null,
    mergedFrom: null,
    revisions: [],
  };
}

function naming({ id, category }: LumoraKeystone) {
  return { targetId: id, targetCategory: category ?? null };
}

function describeSuccessor({ id, content, category }: LumoraKeystone) {
  return { newId: id, newContent: content, newCategory: category ?? null };
}
