import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { Keystone, KeystoneLists } from '../../../knowledge/keystones/keystone.js';
import type { KeystoneIndexUtils } from '../../../knowledge/keystones/keystone-index.js';
import { type Applier, describeConflict, RecordConflict, readId } from './apply-each.js';

const DOMAIN = 'keystone-verbs';

type Options = { keystoneIndexUtils?: KeystoneIndexUtils; getKeystoneBaseDir: () => string };

/** On the phone the user approves, declines and confirms what the desktop has noted as lasting facts. */
export function createKeystoneApplier({ keystoneIndexUtils, getKeystoneBaseDir }: Options): Applier {
  return async function applyKeystoneVerbs({ records, conflicts }) {
    if (!keystoneIndexUtils) return { skipped: true, reason: 'keystoneIndexUtils unavailable' };
    const verbs = records.filter(({ id, op }) => readId(id) && op);
    if (verbs.length === 0) return { applied: 0, failures: 0 };
    const utils = keystoneIndexUtils;
    const refused: typeof conflicts = [];
    let applied = 0;

    try {
      // In one step with reading and writing, since nightly jobs and screens change the same lists.
      await utils.updateIndex(getKeystoneBaseDir(), (index) => {
        for (const verb of verbs) {
          try {
            applyVerb(utils, index, verb);
            applied += 1;
          } catch (error) {
            refused.push(describeConflict(DOMAIN, verb, error, 'error: '));
          }
        }
      });
    } catch {
      // Nothing was written, so the phone sends all of them again.
      return { applied: 0, failures: 1 };
    }
    conflicts.push(...refused);
    return { applied, failures: 0 };
  };
}

/** Throws when the verb cannot be carried out; one whose aim is reached already changes nothing. */
function applyVerb(
  utils: KeystoneIndexUtils,
  index: KeystoneLists,
  { op, baseVersion, ...verb }: JsonRecord,
) {
  const id = readId(verb.id);
  const pending = index.pending?.find((keystone) => keystone.id === id);
  const approved = index.approved?.find((keystone) => keystone.id === id);
  requireVersion(pending ?? approved, baseVersion);

  switch (op) {
    case 'approve':
      if (!pending && approved) return;
      if (!pending) throw new RecordConflict('unknown-or-not-pending');
      if (!utils.approveProposal(index, selectorOf(pending))) throw new RecordConflict('move-failed');
      return;
    case 'deny':
      if (pending && !utils.denyProposal(index, selectorOf(pending))) {
        throw new RecordConflict('remove-failed');
      }
      return;
    case 'confirm':
      if (!utils.confirmKeystone(index, id)) throw new RecordConflict('not-approved');
      return;
    default:
      throw new RecordConflict('unknown-op');
  }
}

/** The user has decided on another text than the one that stands here now. */
function requireVersion(target: Keystone | undefined, baseVersion: unknown): void {
  if (!target || baseVersion === undefined || baseVersion === null) return;
  const localVersion = target.version ?? 1;
  if (localVersion !== Number(baseVersion)) {
    throw new RecordConflict('version-mismatch', { localVersion, baseVersion });
  }
}

function selectorOf({ id, hash, scope, projectId }: Keystone) {
  return { id, hash, scope, projectId };
}
