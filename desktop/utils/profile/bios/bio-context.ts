/*
 * Collects what is known of the user from up to six sources and turns it into one Markdown block
 * for the prompt of a bio. assembleContext walks the list from listSources one by one, reads those
 * that are switched on, and has each source's describe turn the raw answer into text. A failed
 * read becomes null, but describe runs outside that catch, so it has to bear null and odd shapes
 * itself, which is why it goes through helpers such as recordOf and textOf.
 */
import type { RouteContext } from '#desktop/server/route-context.js';
import type { BioRecord, BioSource } from '#shared/profile/bios.js';
import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { runAs } from '#store/privacy/audience.js';
import { createIdentityFiles } from '../../models/chat/identity-files.js';
import { apiFetch } from '../../system/http/api-fetch.js';

export type ContextAssembly = {
  /** Empty when no source had anything to tell. */
  contextBlock: string;
  sourcesUsed: BioSource[];
};

type Source = {
  key: BioSource;
  read(): Promise<unknown>;
  heading: string;
  /** Empty when there is nothing. */
  describe(answer: unknown): string;
};

const MAX_KEYSTONES = 40;
const MAX_EVENTS = 30;
const MAX_PROJECTS = 12;
const MAX_DOMAINS = 20;

/** Gathers what the user lets the writer know of them. What cannot be read is left out. */
export async function assembleContext(
  sources: BioRecord['sources'],
  services: Pick<RouteContext, 'activeProfileId' | 'resolvedPaths'>,
): Promise<ContextAssembly> {
  const sections: string[] = [];
  const sourcesUsed: BioSource[] = [];
  for (const { key, read, heading, describe } of listSources(services)) {
    // A bio is for everybody. It can be written without a source; its prompt names only those that answered.
    const text = sources[key] ? describe(await runAs('outside', read).catch(() => null)) : '';
    // Section and key are added together or not at all, so sourcesUsed names exactly the sections
    // of the block, in their order.
    if (!text) continue;
    sections.push(`## ${heading}\n\n${text}`);
    sourcesUsed.push(key);
  }
  return { contextBlock: sections.join('\n\n---\n\n'), sourcesUsed };
}

function listSources({
  activeProfileId,
  resolvedPaths,
}: Pick<RouteContext, 'activeProfileId' | 'resolvedPaths'>): Source[] {
  return [
    {
      key: 'wayfold',
      read: asking('/api/context-profile'),
      heading: 'Wayfold Profile (rich biographical summary)',
      describe: (answer) => textOf(recordOf(recordOf(answer).identity).aiSummary).trim(),
    },
    {
      key: 'lumoraIdentity',
      read: createIdentityFiles(resolvedPaths).readBrief,
      heading: 'Lumora Identity Layer (self-notes, convergence across AI partners)',
      describe: (brief) => textOf(brief).trim(),
    },
    {
      key: 'keystones',
      read: asking('/api/keystone2/list?scope=global'),
      heading: 'Keystones (approved identity facts)',
      // Replaced keystones are dropped before the limit counts, so they take no place: 50 approved
      // ones with 15 retired among them leave up to 35 lines.
      describe: (answer) =>
        writeLines(recordsOf(recordOf(answer).approved).filter(isCurrent), MAX_KEYSTONES, (keystone) => {
          const content = textOf(keystone.content).trim();
          return content && `[${textOf(keystone.category) || 'note'}] ${content}`;
        }),
    },
    {
      key: 'timeline',
      read: asking('/api/timeline/events'),
      heading: 'Timeline (life events, most recent first)',
      // Sorting comes before the limit, so the 30 latest events are the ones that stay.
      describe: (answer) =>
        writeLines(newestFirst(recordsOf(recordOf(answer).events)), MAX_EVENTS, (event) => {
          const content = textOf(event.content).trim();
          return content && event.eventDate ? `[${event.eventDate}] ${content}` : content;
        }),
    },
    {
      key: 'projects',
      read: asking('/api/projects/list'),
      heading: 'Active Projects',
      describe: (answer) => {
        const active = recordsOf(answer).filter(({ archived }) => !archived);
        // The dash stands only between two texts: a project without a description is its name
        // alone.
        return writeLines(active, MAX_PROJECTS, (project) =>
          [nameOf(project), textOf(project.description).trim()].filter(Boolean).join(' — '),
        );
      },
    },
    {
      key: 'notebook',
      read: asking(`/api/notebook/domains?profileId=${encodeURIComponent(activeProfileId)}`),
      heading: 'Notebook (folder structure — for orientation)',
      describe: (answer) => writeLines(recordsOf(answer), MAX_DOMAINS, nameOf),
    },
  ];
}

/**
 * Makes the reader without calling it, so a source that is switched off costs no request. An error
 * status becomes null, which describe turns into no text.
 */
function asking(path: string) {
  return async (): Promise<unknown> => {
    const response = await apiFetch(path);
    return response.ok ? response.json() : null;
  };
}

function writeLines(records: JsonRecord[], limit: number, describe: (record: JsonRecord) => string): string {
  // The limit counts records before empty lines are dropped: 25 domains, with one among the first
  // 20 that has neither name nor id, give 19 lines, and no later one moves up.
  const lines = records.slice(0, limit).map(describe).filter(Boolean);
  return lines.map((line) => `- ${line}`).join('\n');
}

function recordsOf(value: unknown): JsonRecord[] {
  return listOf(value).filter(isRecord);
}

function nameOf({ name, id }: JsonRecord): string {
  return textOf(name) || textOf(id);
}

/** The list keeps what has been replaced, for its lineage. Others must not read it as a fact. */
function isCurrent({ status }: JsonRecord): boolean {
  return status !== 'retired' && status !== 'superseded';
}

/** Events without a date come last. */
function newestFirst(events: JsonRecord[]): JsonRecord[] {
  // Compares the dates as text, which suits dates that begin with the year: "2024-05-01" comes
  // before "2023-12-31", and a missing date is the empty text, which sorts lowest.
  return events.toSorted((a, b) => textOf(b.eventDate).localeCompare(textOf(a.eventDate)));
}
