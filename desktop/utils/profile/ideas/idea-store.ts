/*
 * Keeps a profile's ideas in one JSON file and checks what callers send before it gets there.
 * Reading, ids, statuses and saving are left to a general profile list; this code adds the limits
 * for texts, the filter by theme and the rules for new and changed ideas. Each call names the
 * profile's folder, so one store serves all profiles. Texts from outside are typed as unknown and
 * pass through the cleaning functions before they are stored.
 */
import { type Clock, systemClock } from '#base/clock/clock.js';
import type { IdeaItem, IdeaList, IdeaSource, IdeaStatus } from '#shared/plans/ideas.js';
import { TEXT_LIMITS } from '#shared/texts/text-limits.js';
import { Refusal } from '../../system/http/refusal.js';
import { findProfileRoot } from '../../system/profiles/profile-root.js';
import { cleanOptionalText, cleanText, noteReadings } from '../profile-lists/item-text.js';
import { createProfileList, type ListFilter } from '../profile-lists/profile-list.js';

export const IDEAS_FILE = 'ideas.json';
/**
 * Together with the sources below, these are handed to the list as the accepted values. A new kind
 * of miner needs its source added there before its ideas can be stored.
 */
export const VALID_STATUSES: readonly IdeaStatus[] = ['open', 'built', 'shelved', 'dismissed'];
export const VALID_SOURCES: readonly IdeaSource[] = ['manual', 'extracted', 'mined', 'proposed'];

const MAX_CONTEXT_LEN = 2000;
const MAX_NOTES_LEN = 5000;
const MAX_THEME_LEN = 40;

/**
 * `addIdea` sets its fields itself and does not draw on these. Note the differing source:
 * 'extracted' here, 'manual' for a new idea that names none.
 */
const DEFAULTS: IdeaItem = {
  id: '',
  summary: '',
  originalContext: null,
  sourceConversationId: null,
  sourceMemoryId: null,
  sourceTimestamp: null,
  theme: null,
  reasoning: null,
  status: 'open',
  // What nobody is known to have written down is not told to other programs.
  source: 'extracted',
  createdAt: '',
  completedAt: null,
  notes: null,
};

/**
 * The texts are unknown because they may come straight from a request or a model; `addIdea` brings
 * them into shape.
 */
type NewIdea = {
  /** Of an idea that was noted elsewhere. */
  id?: string | number;
  summary: unknown;
  originalContext?: unknown;
  sourceConversationId?: string | null;
  sourceMemoryId?: string | null;
  sourceTimestamp?: string | null;
  theme?: unknown;
  reasoning?: unknown;
  source?: string;
  notes?: unknown;
};

export type IdeaStore = ReturnType<typeof createIdeaStore>;

/** The ideas of a profile, for the screens, the assistants, the miners and the phone alike. */
export function createIdeaStore({
  profilesRoot,
  clock = systemClock,
}: {
  /**
   * Needed just to find a profile's folder from its id; the other methods are given the folder
   * itself.
   */
  profilesRoot: string;
  clock?: Clock;
}) {
  const list = createProfileList<IdeaItem>({
    file: IDEAS_FILE,
    idPrefix: 'idea',
    statuses: VALID_STATUSES,
    sources: VALID_SOURCES,
    defaults: DEFAULTS,
    notFound: 'Idea not found',
    clock,
  });

  async function addIdea(profileRoot: string | null, idea: NewIdea): Promise<IdeaItem> {
    // Checked after cleaning, so a summary of which nothing is left is refused like a missing one.
    const summary = cleanText(idea.summary, TEXT_LIMITS.idea);
    if (!summary) throw new Refusal(400, 'summary is required');
    const source = list.requireSource(idea.source || 'manual');
    // An id of 12 is stored as "12". An empty or zero id counts as none and gets a created one.
    return list.add(profileRoot, {
      id: idea.id ? String(idea.id) : list.createId(),
      summary,
      originalContext: cleanOptionalText(idea.originalContext, MAX_CONTEXT_LEN),
      sourceConversationId: idea.sourceConversationId || null,
      sourceMemoryId: idea.sourceMemoryId || null,
      sourceTimestamp: idea.sourceTimestamp || null,
      theme: cleanOptionalText(idea.theme, MAX_THEME_LEN),
      reasoning: cleanOptionalText(idea.reasoning, MAX_CONTEXT_LEN),
      status: 'open',
      source,
      createdAt: list.now(),
      completedAt: null,
      notes: cleanOptionalText(idea.notes, MAX_NOTES_LEN),
      ...noteReadings(),
    });
  }

  /** The open ones, unless asked otherwise. */
  function listIdeas(
    profileRoot: string | null,
    { theme = 'all', ...filter }: ListFilter & { theme?: string } = {},
  ): IdeaList {
    // Themes are compared without regard to case, so "Music" finds "music". The word "all"
    // switches the filter off and therefore cannot be used to find a theme of that name.
    const wanted = theme.toLowerCase();
    const { page, ...counts } = list.select(
      profileRoot,
      filter,
      (idea) => wanted === 'all' || (idea.theme ?? '').toLowerCase() === wanted,
    );
    return { ideas: page, ...counts };
  }

  // Fields that are left out keep their value. Status is not changed here but through
  // `setIdeaStatus`.
  function updateIdea(
    profileRoot: string | null,
    id: string,
    changes: { summary?: unknown; notes?: unknown; theme?: unknown },
  ): Promise<IdeaItem> {
    return list.changeItem(profileRoot, id, (idea) => {
      // A summary that is not a string is passed over, whereas one that is empty after cleaning is
      // refused.
      if (typeof changes.summary === 'string') {
        idea.summary = cleanText(changes.summary, TEXT_LIMITS.idea);
        if (!idea.summary) throw new Refusal(400, 'summary cannot be empty');
      }
      // Only undefined means "leave it"; null goes through the cleaning and so counts as a change.
      if (changes.notes !== undefined) idea.notes = cleanOptionalText(changes.notes, MAX_NOTES_LEN);
      if (changes.theme !== undefined) idea.theme = cleanOptionalText(changes.theme, MAX_THEME_LEN);
      // Comes last because it is given the idea with its new texts; earlier, it would work from
      // the old ones.
      Object.assign(idea, noteReadings(idea));
    });
  }

  /** The idea itself stays, without the words by which the user had it there. */
  async function forgetWordsFrom(
    profileRoot: string | null,
    { conversations, memoryIds }: Record<'conversations' | 'memoryIds', ReadonlySet<string>>,
  ) {
    // One matching source is enough, be it the conversation or the memory. Ideas without a context
    // have nothing to forget and are left out, so a second run finds none of them again.
    const isFromThere = ({ sourceConversationId, sourceMemoryId, originalContext }: IdeaItem) =>
      originalContext !== null &&
      (conversations.has(sourceConversationId ?? '') || memoryIds.has(sourceMemoryId ?? ''));
    // The source ids stay, so the idea still tells where it came from, just not in the user's
    // words.
    await list.changeWhere(profileRoot, isFromThere, (idea) => {
      idea.originalContext = null;
    });
  }

  return {
    /** The active profile's without an id; null when there is none. */
    getProfileRoot: (profileId: unknown, resolvedPaths: { memoryPath?: string }) =>
      findProfileRoot(profileId, resolvedPaths, profilesRoot),
    readIdeas: list.read,
    addIdea,
    listIdeas,
    setIdeaStatus: list.setStatus,
    updateIdea,
    deleteIdea: list.remove,
    forgetWordsFrom,
    getStats: list.getStats,
  };
}
