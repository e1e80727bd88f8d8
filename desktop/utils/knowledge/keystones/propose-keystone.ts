import type { MemoryManager } from '#store/memory-manager.js';
import { createIdentityFiles } from '../../models/chat/identity-files.js';
import { listOutsideSources } from '../../tools/consent/outside-texts.js';
import { addPending, type KeystoneProposal } from './change-keystones.js';
import { type Claim, createLikenessReader, readClaim } from './claims.js';
import { isCurrent, type Keystone, type KeystoneLists } from './keystone.js';
import { readIndex, updateIndex } from './keystone-index.js';
import { isSameFact } from './one-at-a-time.js';
import { listDeclined } from './review-keystones.js';

/**
 * The way for models and background work to propose a keystone. Answers null when it says what an approved, a waiting or
 * a lately declined one says, whatever its form. Of what people type themselves (`isTyped`), only what stands there already is
 * refused: they may want again what they declined.
 */
export type ProposeKeystone = (
  proposal: KeystoneProposal & { isTyped?: boolean },
) => Promise<Keystone | null>;

/** The keystone that says the same already, of the user or in their own voice. What was replaced can become true again. */
export function findSame(
  { pending = [], approved = [] }: KeystoneLists,
  content: unknown,
  userName: string,
): Keystone | undefined {
  const { words } = readClaim(content, userName);
  return [...approved.filter(isCurrent), ...pending].find(
    (each) => readClaim(each.content, userName).words === words,
  );
}

type ProposerServices = {
  memoryManager: Pick<MemoryManager, 'embedText'>;
  getKeystoneBaseDir: () => string;
};

/** A nurse who has become a doctor is that like; what has nothing to do with each other stays below 0.6. */
const RELATED_LIKENESS = 0.65;

export function createKeystoneProposer({
  memoryManager,
  getKeystoneBaseDir,
}: ProposerServices): ProposeKeystone {
  // Without its store the server runs on, and so do the keystones.
  const readLikeness = createLikenessReader((text) => memoryManager.embedText(text).catch(() => []));

  return async function proposeKeystone(given) {
    const proposal = { ...given, readFrom: listOutsideSources() };
    const baseDir = getKeystoneBaseDir();
    const userName = await createIdentityFiles({ memoryPath: baseDir }).readUserName();
    const add = (index: KeystoneLists) => addUnlessKnown(index, proposal, userName);
    // The first look spares a write, and reads the meanings while nobody waits for the index.
    return (await add(await readIndex(baseDir))) && updateIndex(baseDir, add);
  };

  async function addUnlessKnown(
    index: KeystoneLists,
    proposal: Parameters<ProposeKeystone>[0],
    userName: string,
  ): Promise<Keystone | null> {
    const { pending = [], approved = [] } = index;
    const claim = readClaim(proposal.content, userName);
    if (proposal.isTyped) {
      if (findSame(index, proposal.content, userName)) return null;
      const mayReplace = proposal.supersedes
        ? undefined
        : await findRelated(claim, approved.filter(isCurrent), userName);
      return addPending(index, { ...proposal, mayReplace });
    }
    const isSame = ({ content }: Keystone) => readClaim(content, userName).words === claim.words;

    // An answer in the interview is the user's own, whatever they thought of an earlier wording.
    const isOwnAnswer = proposal.source === 'interview';
    if (!isOwnAnswer && listDeclined(index, Date.now()).some(isSame)) return null;

    const { supersedes } = proposal;
    const corrected = approved.filter(({ id }) => id === supersedes);
    if (corrected.some(isSame)) return null;
    const active = approved.filter((each) => isCurrent(each) && !corrected.includes(each));
    const standing = active.find(isSame);
    const waiting = pending.find(isSame);
    if (supersedes) return correct(index, { ...proposal, supersedes }, standing, waiting);
    if (standing || waiting) return null;
    return addPending(index, { ...proposal, mayReplace: await findRelated(claim, active, userName) });
  }

  /** The id of the keystone that the claim may well replace: the user decides. */
  async function findRelated(
    claim: Claim,
    active: Keystone[],
    userName: string,
  ): Promise<string | undefined> {
    let related: { id: string; likeness: number } | undefined;
    for (const { id, content } of active) {
      const other = readClaim(content, userName);
      const likeness = isSameFact(claim, other) ? 1 : await readLikeness(claim, other);
      if (likeness >= Math.max(RELATED_LIKENESS, related?.likeness ?? 0)) related = { id, likeness };
    }
    return related?.id;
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
  const sourceIds = [...(waiting?.sourceIds ?? []), ...(proposal.sourceIds ?? [])];
  const content = known?.content ?? proposal.content;
  return addPending(index, { ...proposal, id: waiting?.id, content, sourceIds });
}

export function isProcess(actor: unknown): boolean {
  return typeof actor === 'string' && actor.startsWith('process:');
}
