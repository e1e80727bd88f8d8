import { type CanvasTalk, readCanvasTalk } from '#desktop/memory/canvas-talk.js';
import { readMatchingTurns } from '#desktop/memory/match-turns.js';
import { readShownMessages } from '#desktop/memory/shown-messages.js';
import type { DataCategory } from '#shared/exports/data-management.js';
import type { ConverterSources } from '#shared/imports/converter.js';
import type { MediaLibrary } from '#shared/projects/media-library.js';
import {
  type SummarizedChat,
  summarizeChatFiles,
} from '../../assistant/lumora-conversations/summarize-chats.js';
import {
  type ConverterListing,
  listConverterSources,
} from '../../imports/conversions/converter/list-sources.js';
import { glanceAtPages, type PagesGlance } from '../../knowledge/book-club/glance-at-pages.js';
import type { ProfilePlaces } from '../backups/backup-categories.js';
import { measureCategories } from '../backups/measure-categories.js';
import { type ImageFolder, scanImageFolders } from '../media-library/scan-image-folders.js';

type FileSurvey = { paths: readonly string[]; text: string };

/**
 * What looks at all files of a kind, of which ten years leave tens of thousands. A thread of its own does it, and reads one
 * after the other: every wait for a small file takes longer than its reading, and would hold up those who wait for theirs.
 */
const surveys = {
  converterSources: async (listing: ConverterListing): Promise<ConverterSources> => ({
    success: true,
    providers: await listConverterSources(listing),
  }),

  mediaLibrary(folders: readonly ImageFolder[]): MediaLibrary {
    const images = scanImageFolders(folders);
    return { images, count: images.length };
  },

  assistantChats: ({ paths, text }: FileSurvey): SummarizedChat[] => summarizeChatFiles(paths, text),

  bookPages: ({ paths }: FileSurvey): Promise<PagesGlance[]> => glanceAtPages(paths),

  canvasChats: ({ paths }: FileSurvey): (CanvasTalk | null)[] => readCanvasTalk(paths),

  matchingTurns: ({ paths, text }: FileSurvey) => readMatchingTurns(paths, JSON.parse(text)),

  shownMessages: ({ paths, text }: FileSurvey) => readShownMessages(paths, JSON.parse(text)),

  dataCategories: (places: ProfilePlaces): Promise<DataCategory[]> => measureCategories(places),
};

export type Surveys = typeof surveys;

export const surveyFunctions = {
  /** As JSON: thousands of objects would hold up who gets them, only to be written out at once. */
  async survey(name: keyof Surveys, input: never): Promise<string> {
    return JSON.stringify(await surveys[name](input));
  },
};
