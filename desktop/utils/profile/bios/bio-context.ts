import type { BioRecord, BioSource } from '../../../../src/shared/bios.js';
import {
  isRecord,
  type JsonRecord,
  listOf,
  recordOf,
  textOf,
} from '../../../../src/shared/unknown-values.js';
import { isShared } from '../../knowledge/keystones/tellable-keystones.js';
import { apiFetch } from '../../system/http/api-fetch.js';

export type ContextAssembly = {
  /** Empty when no source had anything to tell. */
  contextBlock: string;
  sourcesUsed: BioSource[];
};

type Source = {
  key: BioSource;
  path: string;
  heading: string;
  /** Empty when there is nothing. */
  describe(answer: unknown): string;
};

const MAX_KEYSTONES = 40;
const MAX_EVENTS = 30;
const MAX_PROJECTS = 12;
const MAX_DOMAINS = 20;

/**
 * Gathers what the user lets the writer know of them. What cannot be read is left out, and so is what the user keeps from
 * programs outside: a bio is for everybody.
 */
export async function assembleContext(
  sources: BioRecord['sources'],
  activeProfileId: string,
): Promise<ContextAssembly> {
  const sections: string[] = [];
  const sourcesUsed: BioSource[] = [];
  for (const { key, path, heading, describe } of listSources(activeProfileId)) {
    const text = sources[key] ? describe(await readAnswer(path)) : '';
    if (!text) continue;
    sections.push(`## ${heading}\n\n${text}`);
    sourcesUsed.push(key);
  }
  return { contextBlock: sections.join('\n\n---\n\n'), sourcesUsed };
}

function listSources(activeProfileId: string): Source[] {
  return [
    {
      key: 'wayfold',
      path: '/api/context-profile',
      heading: 'Wayfold Profile (rich biographical summary)',
      describe: (answer) => textOf(recordOf(recordOf(answer).identity).aiSummary).trim(),
    },
    {
      key: 'lumoraIdentity',
      path: '/api/lumora/identity/brief',
      heading: 'Lumora Identity Layer (self-notes, convergence across AI partners)',
      describe: (answer) => textOf(recordOf(answer).brief).trim(),
    },
    {
      key: 'keystones',
      path: '/api/keystone2/list?scope=global',
      heading: 'Keystones (approved identity facts)',
      describe: (answer) =>
        writeLines(recordsOf(recordOf(answer).approved).filter(isTold), MAX_KEYSTONES, (keystone) => {
          const content = textOf(keystone.content).trim();
          return content && `[${textOf(keystone.category) || 'note'}] ${content}`;
        }),
    },
    {
      key: 'timeline',
      path: '/api/timeline/events',
      heading: 'Timeline (life events, most recent first)',
      describe: (answer) =>
        writeLines(newestFirst(recordsOf(recordOf(answer).events)), MAX_EVENTS, (event) => {
          const content = textOf(event.content).trim();
          return content && event.eventDate ? `[${event.eventDate}] ${content}` : content;
        }),
    },
    {
      key: 'projects',
      path: '/api/projects/list',
      heading: 'Active Projects',
      describe: (answer) => {
        const active = recordsOf(answer).filter(({ archived, isPrivate }) => !archived && !isPrivate);
        return writeLines(active, MAX_PROJECTS, (project) =>
          [nameOf(project), textOf(project.description).trim()].filter(Boolean).join(' — '),
        );
      },
    },
    {
      key: 'notebook',
      path: `/api/notebook/domains?profileId=${encodeURIComponent(activeProfileId)}`,
      heading: 'Notebook (folder structure — for orientation)',
      describe: (answer) => {
        const open = recordsOf(answer).filter(({ isPrivate }) => !isPrivate);
        return writeLines(open, MAX_DOMAINS, nameOf);
      },
    },
  ];
}

async function readAnswer(path: string): Promise<unknown> {
  try {
    const response = await apiFetch(path);
    return response.ok ? await response.json() : null;
  } catch {
    // A bio can be written without this source; its prompt names only those that answered.
    return null;
  }
}

function writeLines(records: JsonRecord[], limit: number, describe: (record: JsonRecord) => string): string {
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
function isTold({ status, sensitivity }: JsonRecord): boolean {
  return status !== 'retired' && status !== 'superseded' && isShared({ sensitivity });
}

/** Events without a date come last. */
function newestFirst(events: JsonRecord[]): JsonRecord[] {
  return events.toSorted((a, b) => textOf(b.eventDate).localeCompare(textOf(a.eventDate)));
}
