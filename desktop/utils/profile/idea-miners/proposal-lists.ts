import { join } from 'node:path';
import { type Clock, systemClock } from '#base/clock/clock.js';
import { changeJsonList, readJsonList } from '#base/files/json-list.js';
import type { MinedProposal } from '#shared/plans/idea-miners.js';
import { cutText } from '#shared/texts/cut-text.js';
import { randomLetters } from '#shared/values/random-id.js';
import { isRecord, type JsonRecord } from '#shared/values/unknown-values.js';
import { fieldText } from '../../models/model-output/field-text.js';

/** How a scan tells what it does. */
export type ScanReport = {
  /** Fires when the user stops the scan. */
  signal: AbortSignal;
  showProgress(text: string): void;
  /** At the end of a scan for which a model was asked. */
  noteResults(count: number): void;
};

/** The memory that a proposal was found in. Not every miner has one. */
type Sourced = { sourceMemoryId?: string | null };
type DismissedProposal = { summary: string; dismissedAt: string } & Sourced;
const DISMISSED: DismissedProposal = { summary: '', dismissedAt: '' };
const PROPOSAL: MinedProposal = { id: '', summary: '', theme: null, confidence: null, proposedAt: '' };

type ListFiles<Item> = {
  pending: string;
  dismissed: string;
  /** The miner's own fields, where an older version has stored a proposal without them. */
  defaults: Omit<Item, keyof MinedProposal>;
};

export type ProposalLists<Item extends MinedProposal & Sourced> = ReturnType<
  typeof createProposalLists<Item>
>;

const DISMISSED_RETENTION = 500;
const PENDING_LIMIT = 200;
const MAX_SUMMARY_LENGTH = 200;
const MAX_THEME_LENGTH = 40;

/** The proposals of one miner: those that wait, and the summaries of those that the user did not want. */
export function createProposalLists<Item extends MinedProposal & Sourced>(
  files: ListFiles<Item>,
  clock: Clock = systemClock,
) {
  const now = () => new Date(clock.now()).toISOString();
  // Both halves together are all of its fields, which the compiler cannot add up for a type it does not know.
  const defaults = { ...PROPOSAL, ...files.defaults } as Item;

  /** In the order in which they were added. */
  function readProposals(profileRoot: string): Item[] {
    return readJsonList<Item>(join(profileRoot, files.pending), defaults);
  }

  function readDismissed(profileRoot: string): DismissedProposal[] {
    return readJsonList(join(profileRoot, files.dismissed), DISMISSED);
  }

  /**
   * Adds what a model has found, unless it waits already, was dismissed before or is among `knownSummaries`. `describe`
   * gives the miner's own fields.
   */
  function addProposals(
    profileRoot: string,
    elements: readonly unknown[],
    knownSummaries: readonly string[],
    describe: (element: JsonRecord) => Omit<Item, keyof MinedProposal>,
  ): Promise<{ proposalsAdded: number; totalProposals: number }> {
    const dismissed = readDismissed(profileRoot).map(({ summary }) => summary);
    return changeJsonList<Item, { proposalsAdded: number; totalProposals: number }>(
      join(profileRoot, files.pending),
      defaults,
      (proposals) => {
        const waiting = proposals.map(({ summary }) => summary);
        const known = new Set([...knownSummaries, ...dismissed, ...waiting].map(toKey));
        let proposalsAdded = 0;
        for (const element of elements.filter(isRecord)) {
          const summary = fieldText(element.summary);
          if (!summary || known.has(toKey(summary))) continue;
          known.add(toKey(summary));
          const { theme, confidence } = element;
          const common: MinedProposal = {
            id: `prop_${clock.now().toString(36)}_${randomLetters(4)}`,
            summary: cutText(summary, MAX_SUMMARY_LENGTH),
            theme: typeof theme === 'string' ? cutText(theme, MAX_THEME_LENGTH) : null,
            confidence: typeof confidence === 'number' ? confidence : null,
            proposedAt: now(),
          };
          proposals.push({ ...defaults, ...common, ...describe(element) });
          proposalsAdded += 1;
          if (proposals.length >= PENDING_LIMIT) break;
        }
        return { proposalsAdded, totalProposals: proposals.length };
      },
    );
  }

  /** Takes those out that `accept` does not throw at. */
  function approve(
    profileRoot: string,
    ids: ReadonlySet<unknown>,
    accept: (proposal: Item) => Promise<unknown>,
  ) {
    return takeOut(profileRoot, async (proposal) => {
      if (!ids.has(proposal.id)) return false;
      try {
        await accept(proposal);
        return true;
      } catch {
        // It stays in sight, and the others go their way.
        return false;
      }
    });
  }

  async function dismiss(profileRoot: string, ids: ReadonlySet<unknown>) {
    const isNamed = ({ id }: Item) => ids.has(id);
    const named = readProposals(profileRoot).filter(isNamed);
    if (named.length > 0) {
      // First, so that a failure between the two brings none of them back.
      await changeDismissed(profileRoot, (archive) => {
        const dismissedAt = now();
        archive.push(
          ...named.map(({ summary, sourceMemoryId }) => ({ summary, dismissedAt, sourceMemoryId })),
        );
        archive.splice(0, archive.length - DISMISSED_RETENTION);
      });
    }
    return takeOut(profileRoot, isNamed);
  }

  /** For what the user has deleted for good: neither what waits nor what was dismissed may tell of it. */
  async function forgetSources(profileRoot: string, ids: ReadonlySet<string>): Promise<void> {
    const isFromThere = ({ sourceMemoryId }: Sourced) => ids.has(sourceMemoryId ?? '');
    if (readProposals(profileRoot).some(isFromThere)) await takeOut(profileRoot, isFromThere);
    if (!readDismissed(profileRoot).some(isFromThere)) return;
    await changeDismissed(profileRoot, (archive) => {
      archive.splice(0, archive.length, ...archive.filter((proposal) => !isFromThere(proposal)));
    });
  }

  function changeDismissed(profileRoot: string, change: (archive: DismissedProposal[]) => void) {
    return changeJsonList(join(profileRoot, files.dismissed), DISMISSED, change);
  }

  function takeOut(profileRoot: string, isTaken: (proposal: Item) => boolean | Promise<boolean>) {
    return changeJsonList<Item, { taken: number; remaining: number }>(
      join(profileRoot, files.pending),
      defaults,
      async (proposals) => {
        const kept: Item[] = [];
        for (const proposal of proposals) if (!(await isTaken(proposal))) kept.push(proposal);
        const taken = proposals.length - kept.length;
        proposals.splice(0, proposals.length, ...kept);
        return { taken, remaining: kept.length };
      },
    );
  }

  return { readProposals, readDismissed, addProposals, approve, dismiss, forgetSources };
}

function toKey(summary: unknown): string {
  return String(summary ?? '')
    .trim()
    .toLowerCase();
}
