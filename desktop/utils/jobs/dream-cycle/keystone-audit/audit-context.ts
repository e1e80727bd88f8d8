import { isAnyDeleted } from '#desktop/memory/leave-out-deleted.js';
import type { DeniedRevision, Keystone, KeystoneList } from '#shared/memory/keystones.js';
import { quotedWords } from '#shared/texts/quoted-words.js';
import { isRecord, listOf, recordOf } from '#shared/values/unknown-values.js';
import { readOwnWords } from '#store/exchanges/user-voice.js';
import { listMarks } from '#store/privacy/marked-record.js';
import { readPrivacyMarks } from '#store/privacy/privacy-marks.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import { apiFetch } from '../../../system/http/api-fetch.js';
import type { DreamServices } from '../dream-run.js';
import type { SweepFinding } from './contradiction-sweep.js';
import { filterAlreadyProposed } from './filter-already-proposed.js';
import type { Statement } from './truth-inputs.js';

type Detector = 'contradiction-sweep' | 'expiry-check';

export type RevisionDesk = Awaited<ReturnType<typeof openRevisionDesk>>;

/** What the user thinks of their keystones, and where corrections are filed for them to decide on. */
export async function openRevisionDesk(
  log: (line: string) => void,
  { memoryManager, resolvedPaths }: Pick<DreamServices, 'memoryManager' | 'resolvedPaths'>,
) {
  const response = await apiFetch('/api/keystone2/list?scope=global').catch(() => null);
  if (response?.status !== 200) {
    const status = response?.status ?? 'no-response';
    throw new Error(`keystone list fetch failed (HTTP ${status}) — audit skipped this run`);
  }
  const lists: Partial<Record<keyof KeystoneList, unknown>> = recordOf(await response.json());
  const approved = listOf(lists.approved) as Keystone[];
  const denied = listOf(lists.deniedRevisions) as DeniedRevision[];
  /** Grows with what is filed here, so that each keystone gets one correction a night. */
  const pending = listOf(lists.pending) as Partial<Keystone>[];
  let filedCount = 0;

  /**
   * Files those that the user has not been asked about yet, and answers how many the others are. `statements` are all that the
   * model was shown.
   */
  async function file(
    findings: SweepFinding[],
    statements: readonly Statement[],
    detector: Detector,
  ): Promise<number> {
    const fresh = filterAlreadyProposed(findings, pending, denied);
    for (const finding of fresh) await proposeRevision(finding, statements, detector);
    return findings.length - fresh.length;
  }

  async function proposeRevision(
    { keystone, revisedClaim, evidence }: SweepFinding,
    statements: readonly Statement[],
    detector: Detector,
  ) {
    const sources = findSources(evidence.quote, statements);
    // The user may have deleted them while the model answered.
    if (await isAnyDeleted(memoryManager, sources)) return;
    const { isShared, toLasting } = await readPrivacyMarks(resolvedPaths.memoryPath);
    const answer = await apiFetch('/api/keystone2/propose', {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({
        content: revisedClaim,
        category: keystone.category || 'identity',
        scope: 'global',
        supersedes: keystone.id,
        // Once it is approved, it is as private as what it was found in.
        sensitivity: sources.every((source) => isShared(source)) ? keystone.sensitivity || undefined : 'high',
        // What it corrects may stand in it, too.
        madeFrom: toLasting(listMarks([keystone, ...sources])),
        evidence: { ...evidence, detector },
        generatedBy: `process:${detector}`,
      }),
    }).catch(() => null);
    if (answer?.status !== 200) {
      log(`Phase 6: proposal post failed (HTTP ${answer?.status ?? 'n/a'})`);
      return;
    }
    // The keystones may know the claim already, and then nothing is filed.
    if (!isRecord(recordOf(await answer.json()).added)) return;
    filedCount += 1;
    pending.push({ supersedes: keystone.id });
  }

  return { approved, file, countFiled: () => filedCount };
}

export function readStatement(entry: StoredEntry): Statement | undefined {
  const content = readOwnWords(entry);
  return content === undefined ? undefined : { content, timestamp: entry.timestamp, entry };
}

/** The memories that hold the quoted words. Where none does, as models also shorten, they may stand in any. */
function findSources(quote: string, statements: readonly Statement[]): StoredEntry[] {
  const words = quotedWords(quote);
  const holding = statements.filter(({ content }) => words && quotedWords(content).includes(words));
  return (holding.length > 0 ? holding : statements).flatMap(({ entry }) => entry ?? []);
}
