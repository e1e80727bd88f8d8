/*
 * Retires one approved keystone in favour of another, working directly on the index it is given,
 * so that storing the result is left to the caller. The successor is either looked up by id, among
 * the pending ones first, or built from new text and put into the approved list. It takes over the
 * old one's privacy before that is marked as superseded, and both records then point the caller to
 * what has changed.
 */
import { randomUUID } from 'node:crypto';
import { isSensitive, listMarks } from '#store/privacy/marked-record.js';
import { putFirst, toCategory } from './change-keystones.js';
import type { Keystone, KeystoneLists } from './keystone.js';
import { hashText, normalizeText } from './keystone-text.js';
import { type KeystoneSelector, matchesSelector } from './select-keystones.js';

/** Either `newId`, for a keystone that the index holds already, or `newContent`, for one to be made. */
type Supersession = Pick<KeystoneSelector, 'scope' | 'projectId'> & {
  oldId: string;
  newId?: string;
  newContent?: string;
  newCategory?: string;
};

/** Marks an approved keystone as replaced. Answers null when there is none, or when it would replace itself. */
export function supersedeKeystone(
  index: KeystoneLists,
  supersession: Supersession,
): { old: Keystone; new: Keystone | null } | null {
  const { oldId, newId, newContent, scope, projectId } = supersession;
  if (!oldId || newId === oldId) return null;
  const old = index.approved?.find((each) => matchesSelector(each, { id: oldId, scope, projectId }));
  if (!old) return null;

  // A record without a version counts as the first, so its successor gets 2, and one at 3 is
  // followed by 4. A successor found by id has its own number overwritten.
  const version = (old.version ?? 1) + 1;
  let replacement: Keystone | undefined;
  if (newId) {
    replacement = [...(index.pending ?? []), ...(index.approved ?? [])].find(({ id }) => id === newId);
    if (replacement) replacement.version = version;
  } else if (newContent) {
    replacement = createReplacement(old, version, newContent, supersession.newCategory);
    index.approved = putFirst(index.approved, replacement);
  }
  if (replacement) keepPrivacy(replacement, old);
  old.status = 'superseded';
  // A `newId` that neither list holds is still noted here, though `new` is then null.
  old.supersededBy = replacement?.id ?? newId ?? null;
  return { old, new: replacement ?? null };
}

/** The same in other words is as private. */
function keepPrivacy(replacement: Keystone, { sensitivity, projectId, madeFrom }: Keystone): void {
  if (isSensitive(sensitivity)) replacement.sensitivity = sensitivity;
  // The marks of both records go in, because the result overwrites `madeFrom`.
  const marks = listMarks([{ projectId, madeFrom }, { madeFrom: replacement.madeFrom }]);
  if (marks.length > 0) replacement.madeFrom = marks;
}

function createReplacement(old: Keystone, version: number, text: string, category?: string): Keystone {
  const now = new Date().toISOString();
  // The hash is taken from the normalized text that is stored, so the two agree.
  const content = normalizeText(text);
  return {
    id: randomUUID(),
    hash: hashText(content),
    content,
    category: toCategory(category || old.category),
    scope: old.scope || 'global',
    projectId: old.projectId || null,
    createdAt: now,
    lastConfirmedAt: now,
    source: 'user_stated',
    confidence: 1,
    importance: 1,
    activation: old.activation ?? 0.7,
    sensitivity: old.sensitivity || 'low',
    status: 'active',
    version,
    supersededBy: null,
    supersedes: null,
  };
}
