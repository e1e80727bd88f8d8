import { filterInSlices } from '#base/processes/work-slices.js';
import { cutText } from '#shared/texts/cut-text.js';
import { localDay } from '#shared/values/local-day.js';
import { isAskedByAi } from '#store/exchanges/user-voice.js';
import { runAs } from '#store/privacy/audience.js';
import { listMarks, type MarkedRecord } from '#store/privacy/marked-record.js';
import { readPrivacyMarks } from '#store/privacy/privacy-marks.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import type { SearchOptions } from '#store/search/search-filters.js';
import type { RouteContext } from '../../../server/route-context.js';
import { getPartnerProfileId } from '../../system/profiles/partnerships.js';
import { isUnread, listOwnMessages, MINED_TAG } from './own-messages.js';

export type SampleItem = {
  source: 'memory' | 'notebook' | 'conversation';
  text: string;
  day?: string;
  /** Of the memory that it comes from. */
  memoryId?: string;
  /** Programs outside may not hear of it, nor of what is found in it. */
  isPrivate: boolean;
  /** What is found in it becomes private, and can be forgotten, with the projects and folders that these name. */
  marks: string[];
};

export type SamplerServices = Pick<
  RouteContext,
  | 'memoryManager'
  | 'notebookManager'
  | 'settingsManager'
  | 'activeProfileId'
  | 'debugLog'
  | 'getKeystoneBaseDir'
>;

const SEARCH_QUERIES = [
  'user preferences and working style',
  'decisions and rationale',
  'tools technologies and workflow',
  'goals objectives and priorities',
  'personal values and principles',
  'self-description identity opinions observations',
];
const CONVERSATION_QUERY = 'important insight realization preference';
const TELLING = {
  max: 15,
  excludeTypes: ['related_edge', 'identity_profile', 'project_metadata', 'keystone'],
};

const MAX_MEMORIES = 90;
/** Of them, so many are the newest. */
const MAX_NEWEST = 60;
const MAX_PAGES = 15;
const MAX_INSIGHTS = 10;
const MAX_MEMORY_LENGTH = 500;
const MAX_EXCERPT_LENGTH = 400;
/** Texts that begin alike count as one. */
const OPENING_LENGTH = 80;

/** Picks the texts from which a model is to learn about the user. */
export function createSampler(services: SamplerServices) {
  const { memoryManager, notebookManager, settingsManager, activeProfileId, debugLog } = services;

  /** The first scan looks for what sounds telling. Later ones go on with what the user has said. */
  return async function sampleTexts(
    isFirstScan: boolean,
    reportProgress: (text: string) => void,
  ): Promise<SampleItem[]> {
    const items = new Map<string, SampleItem>();
    const add = (item: Omit<SampleItem, 'day'>, maxLength: number, timestamp?: string) => {
      const text = cutText(item.text.trim(), maxLength);
      const opening = text.slice(0, OPENING_LENGTH).toLowerCase();
      if (!text || items.has(opening)) return;
      items.set(opening, { ...item, text, ...(timestamp && { day: localDay(timestamp) }) });
    };
    const { isShared, toLasting } = await readPrivacyMarks(services.getKeystoneBaseDir());
    const readPrivacy = (record: MarkedRecord) => ({
      isPrivate: !isShared(record),
      marks: toLasting(listMarks([record])),
    });
    const addMemory = (entry: StoredEntry, source: SampleItem['source'], maxLength: number) => {
      // What an AI has told another one says nothing of the user.
      if (isAskedByAi(entry)) return;
      add({ source, text: entry.content, memoryId: entry.id, ...readPrivacy(entry) }, maxLength);
    };

    const addOwnMessages = async (memories: readonly StoredEntry[], maxCount = MAX_MEMORIES) => {
      for await (const { text, entry } of listOwnMessages(memories)) {
        if (items.size >= maxCount) break;
        const item = { source: 'memory' as const, text, memoryId: entry.id, ...readPrivacy(entry) };
        add(item, MAX_MEMORY_LENGTH, entry.timestamp);
      }
    };

    reportProgress('Sampling memories...');
    const memories = await memoryManager.getMemories();
    const unread = await filterInSlices(memories, isUnread);
    if (!isFirstScan) {
      await addOwnMessages(unread, MAX_NEWEST);
      // After an import there are thousands: those that sound telling come first.
      const read = await filterInSlices(memories, ({ tags }) => tags?.includes(MINED_TAG));
      const exceptTexts = new Set(read.map(({ content }) => content));
      for (const query of SEARCH_QUERIES) {
        await addOwnMessages(await search(query, { ...TELLING, exceptTexts }));
      }
      await addOwnMessages(unread);
    }
    if (items.size === 0) {
      for (const query of SEARCH_QUERIES) {
        for (const entry of await search(query, TELLING)) addMemory(entry, 'memory', MAX_MEMORY_LENGTH);
      }
      // Without the embedding model these queries find next to nothing.
      await addOwnMessages(unread);
    }

    reportProgress('Sampling notebook pages...');
    for (const { page, ...found } of await readNewestPages()) {
      add({ source: 'notebook', ...found, marks: toLasting(listMarks([page])) }, MAX_EXCERPT_LENGTH);
    }

    reportProgress('Sampling conversations...');
    for (const entry of await search(CONVERSATION_QUERY, { max: MAX_INSIGHTS })) {
      addMemory(entry, 'conversation', MAX_EXCERPT_LENGTH);
    }
    return [...items.values()];
  };

  async function search(query: string, options: SearchOptions) {
    return memoryManager.hybridSearch(query, options).catch(() => {
      debugLog('[KeystoneMiner] a memory search failed');
      return [];
    });
  }

  /** Of this run's profile and its partner. A page that cannot be read is left out. */
  async function readNewestPages() {
    const profileIds = [activeProfileId, getPartnerProfileId(settingsManager, activeProfileId, 'notebook')];
    const contents = profileIds.map(async (profileId) => {
      if (!profileId) return [];
      const listPages = () => notebookManager.listPages(profileId).catch(() => []);
      const pages = await listPages();
      const shared = new Set((await runAs('outside', listPages)).map(({ id }) => id));
      return Promise.all(
        pages.slice(0, MAX_PAGES).map(async (page) => {
          const whole = await notebookManager.getPage(profileId, page.id).catch(() => null);
          return { page, text: whole?.content ?? '', isPrivate: !shared.has(page.id) };
        }),
      );
    });
    return (await Promise.all(contents)).flat();
  }
}
