import type { MemoryManager } from '../../../../src/backend/common/memory-manager.js';
import { textOf } from '../../../../src/shared/unknown-values.js';
import { createIdentityFiles } from '../../models/chat/identity-files.js';
import { addPending, type KeystoneProposal } from './change-keystones.js';
import { compareClaims, createClaimReader, type Likeness } from './claims.js';
import type { Keystone, KeystoneLists } from './keystone.js';
import { readIndex, updateIndex } from './keystone-index.js';
import { normalizeText } from './keystone-text.js';
import { isRecentDenial } from './review-keystones.js';

/**
 * The way for models and background work to propose a keystone. Answers null when it says what an approved, a waiting or
 * a lately declined one says, in these or other words. What the user types goes by its exact words instead: see
 * `upsertPending`.
 */
export type ProposeKeystone = (proposal: KeystoneProposal) => Promise<Keystone | null>;

type ProposerServices = {
  memoryManager: Pick<MemoryManager, 'embedText'>;
  getKeystoneBaseDir: () => string;
};

/** From here on the new keystone may well replace the other one: the user decides. */
const RELATED_SIMILARITY = 0.75;

export function createKeystoneProposer({
  memoryManager,
  getKeystoneBaseDir,
}: ProposerServices): ProposeKeystone {
  // Without its store the server runs on, and so do the keystones.
  const readClaim = createClaimReader((text) => memoryManager.embedText(text).catch(() => []));

  return async function proposeKeystone(proposal) {
    const baseDir = getKeystoneBaseDir();
    const userName = await createIdentityFiles({ memoryPath: baseDir }).readUserName();
    const add = (index: KeystoneLists) => addUnlessKnown(index, proposal, userName);
    // The first look spares a write, and reads the meanings while nobody waits for the index.
    return (await add(await readIndex(baseDir))) && updateIndex(baseDir, add);
  };

  async function addUnlessKnown(
    index: KeystoneLists,
    proposal: KeystoneProposal,
    userName: string,
  ): Promise<Keystone | null> {
    const { pending = [], approved = [], deleted = [] } = index;
    const content = normalizeText(proposal.content);
    const claim = await readClaim(content, userName);
    /** Those that are alike in meaning, the most alike first. */
    const rank = async (keystones: Keystone[]) => {
      const ranked: (Likeness & { keystone: Keystone })[] = [];
      if (claim.meaning.length === 0) return ranked;
      for (const keystone of keystones) {
        const other = await readClaim(textOf(keystone.content), userName);
        ranked.push({ keystone, ...compareClaims(claim, other) });
      }
      return ranked.sort((a, b) => b.similarity - a.similarity);
    };
    const findSame = async (keystones: Keystone[]) =>
      keystones.find((each) => normalizeText(each.content) === content) ??
      (await rank(keystones)).find(({ isSame }) => isSame)?.keystone;

    // An answer in the interview is the user's own, whatever they thought of an earlier wording.
    const isOwnAnswer = proposal.source === 'interview';
    const denied = deleted.filter(
      (each) => !isOwnAnswer && each.deletedReason === 'denied' && isRecentDenial(each, Date.now()),
    );
    if (await findSame(denied)) return null;

    const { supersedes } = proposal;
    const corrected = approved.filter(({ id }) => id === supersedes);
    if (corrected.some((each) => normalizeText(each.content) === content)) return null;
    const active = approved.filter((each) => each.status !== 'superseded' && !corrected.includes(each));
    const standing = await findSame(active);
    const waiting = await findSame(pending);
    if (supersedes) return correct(index, { ...proposal, supersedes }, standing, waiting);
    if (standing || waiting) return null;
    const [related] = await rank(active);
    const isRelated = related && related.similarity >= RELATED_SIMILARITY;
    return addPending(index, { ...proposal, supersedes: isRelated ? related.keystone.id : null });
  }
}

/**
 * A correction is filed even when its claim is known, in the words that are known, so that approving it retires the
 * keystone that no longer holds.
 */
function correct(
  index: KeystoneLists,
  proposal: KeystoneProposal & { supersedes: string },
  standing: Keystone | undefined,
  waiting: Keystone | undefined,
): Keystone | null {
  const { supersedes, generatedBy } = proposal;
  if (waiting?.supersedes === supersedes) return null;
  const isReplaced = (each: Keystone) =>
    each === waiting ||
    // An older correction by a background process rests on older words.
    (each.supersedes === supersedes && isProcess(each.generatedBy) && isProcess(generatedBy));
  index.pending = index.pending?.filter((each) => !isReplaced(each));
  const known = waiting ?? standing;
  return addPending(index, { ...proposal, id: waiting?.id, content: known?.content ?? proposal.content });
}

export function isProcess(actor: unknown): boolean {
  return typeof actor === 'string' && actor.startsWith('process:');
}
