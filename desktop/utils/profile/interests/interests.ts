/*
 * Manages the interests in the profile's file and asks a model for new candidates. Nothing is
 * cached between calls: reads open the file, and changes run inside `updateInterestsFile`, so the
 * checks for taken titles and missing ids see the very content they are about to change. `edit`
 * and `setArchived` share `change`, which finds the item and stamps it. Mining only reads; a
 * candidate is kept when a caller passes it to `add`.
 */
import { randomBytes } from 'node:crypto';
import { type Clock, systemClock } from '#base/clock/clock.js';
import type { InterestItem, InterestSource, MinedInterests } from '#shared/news/interests.js';
import { fieldText } from '../../models/model-output/field-text.js';
import { withStop } from '../../models/model-policy/with-stop.js';
import { Refusal } from '../../system/http/refusal.js';
import { normalizeTitle, readInterestsFile, updateInterestsFile } from './interests-file.js';
import { type SynthesisServices, synthesizeInterestCandidates } from './synthesize-candidates.js';

const SOURCES: readonly InterestSource[] = ['manual', 'mined', 'lumora-proposed'];

type NewInterest = { title?: unknown; description?: unknown; source?: unknown; minedFrom?: unknown };

/**
 * Also defines the allowed reasons, since `reason` is typed by these keys. A new reason needs its
 * status here.
 */
const STATUS = { 'no-title': 400, 'not-found': 404, 'title-taken': 409 };

/** Why an interest was not changed. */
export class InterestRefusal extends Refusal {
  constructor(
    readonly reason: keyof typeof STATUS,
    message: string,
  ) {
    super(STATUS[reason], message);
  }
}

export type Interests = ReturnType<typeof createInterests>;

/** The topics that the user follows, for the screens and the assistant alike. Refusals are thrown. */
export function createInterests(services: SynthesisServices & { clock?: Clock }) {
  const { resolvedPaths, clock = systemClock } = services;
  const now = () => new Date(clock.now()).toISOString();

  /** In the order in which they were added. */
  async function list({ includeArchived = false } = {}): Promise<InterestItem[]> {
    const { items } = await readInterestsFile(resolvedPaths);
    return items.filter(({ archived }) => includeArchived || !archived);
  }

  async function add({ title, description, source, minedFrom }: NewInterest): Promise<InterestItem> {
    // Read once, so that both stamps of a new item are equal.
    const addedAt = now();
    // An unknown source counts as 'manual', and `minedFrom` is left out when it holds no text.
    // Eight random bytes make 11 base64url characters, of which 10 are kept.
    const item: InterestItem = {
      id: randomBytes(8).toString('base64url').slice(0, 10),
      title: fieldText(title),
      description: fieldText(description),
      source: SOURCES.find((each) => each === source) ?? 'manual',
      createdAt: addedAt,
      lastTouchedAt: addedAt,
      archived: false,
      ...(fieldText(minedFrom) && { minedFrom: fieldText(minedFrom) }),
    };
    if (!item.title) throw new InterestRefusal('no-title', 'title is required');
    return updateInterestsFile(resolvedPaths, ({ items }) => {
      // Has to be checked inside the change: checked before it, two simultaneous calls could both
      // find the title free.
      if (hasTitle(items, item)) {
        throw new InterestRefusal('title-taken', 'An interest with that title already exists.');
      }
      items.push(item);
      return item;
    });
  }

  /** Only texts change anything. */
  function edit(id: string, changes: { title?: unknown; description?: unknown }): Promise<InterestItem> {
    // A field that is no string stays as it is. An empty description clears the old one, while an
    // empty title is refused.
    return change(id, (item, items) => {
      if (typeof changes.title === 'string') {
        // The title is set before it is checked, so a refusal relies on a throwing callback
        // leaving the stored file alone.
        item.title = changes.title.trim();
        if (!item.title) throw new InterestRefusal('no-title', 'title cannot be empty');
        if (hasTitle(items, item)) {
          throw new InterestRefusal('title-taken', 'Another interest with that title already exists.');
        }
      }
      if (typeof changes.description === 'string') item.description = changes.description.trim();
    });
  }

  /** An archived interest is no longer followed, but stays as history. */
  function setArchived(id: string, archived: boolean): Promise<InterestItem> {
    return change(id, (item) => {
      item.archived = archived;
    });
  }

  async function remove(id: string): Promise<void> {
    await updateInterestsFile(resolvedPaths, (file) => {
      const kept = file.items.filter((item) => item.id !== id);
      // Equal lengths mean that no item had this id.
      if (kept.length === file.items.length) throw notFound();
      file.items = kept;
    });
  }

  /** Has a model propose interests from what is known of the user. Nothing is stored. */
  async function mine(signal?: AbortSignal): Promise<MinedInterests> {
    // Archived interests are not in this list, so a model may propose them again.
    const titles = (await list()).map(({ title }) => title);
    const known = new Set(titles.map(normalizeTitle));
    const { candidates, totalSeeds, note } = await synthesizeInterestCandidates(
      withStop(services, signal),
      titles,
    );
    // The model is told the titles but may repeat them all the same. Normalizing makes "Heavy
    // Metal" and "heavy metal" one title.
    const fresh = candidates.filter(({ title }) => !known.has(normalizeTitle(title)));
    // `totalScanned` counts the facts, not the candidates. If 3 of 12 candidates are known, 9 are
    // answered and `alreadyKept` is 3.
    return {
      candidates: fresh,
      totalScanned: totalSeeds,
      alreadyKept: candidates.length - fresh.length,
      note,
    };
  }

  // Does the lookup, the work and the stamp within one file change. The stamp moves even if `work`
  // leaves the item as it was, but not if it throws.
  function change(
    id: string,
    work: (item: InterestItem, items: InterestItem[]) => void,
  ): Promise<InterestItem> {
    return updateInterestsFile(resolvedPaths, ({ items }) => {
      const item = items.find((each) => each.id === id);
      if (!item) throw notFound();
      work(item, items);
      item.lastTouchedAt = now();
      return item;
    });
  }

  return { list, add, edit, setArchived, remove, mine };
}

/** Archived interests may have any title. */
function hasTitle(items: InterestItem[], { id, title }: InterestItem): boolean {
  const key = normalizeTitle(title);
  // The item's own id is passed over, or changing "jazz" to "Jazz" would collide with itself.
  return items.some((each) => !each.archived && each.id !== id && normalizeTitle(each.title) === key);
}

function notFound(): InterestRefusal {
  return new InterestRefusal('not-found', 'Interest not found');
}
