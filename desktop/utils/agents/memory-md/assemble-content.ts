/*
 * Gathers what several stores hold on the user's work into one Markdown text of titled sections.
 * The sources are read one after another, each turned into a list of finished lines, and a list
 * that comes back empty drops its section, heading included. Keystones are read first, since two
 * sections are built from them. Values from the stores are mostly squeezed onto one line each,
 * which lets the caps on entries keep the length of the whole within bounds.
 */
import type { DebugLog } from '#base/debug-log.js';
import { fitText } from '#shared/texts/cut-text.js';
import { dayOf } from '#shared/values/local-day.js';
import { isRecord, textOf } from '#shared/values/unknown-values.js';
import { runAs } from '#store/privacy/audience.js';
import type { RouteContext } from '../../../server/route-context.js';
import type { Keystone } from '../../knowledge/keystones/keystone.js';
import type { NotebookPageMeta } from '../../knowledge/notebook/notebook-types.js';
import { toPageText } from '../../knowledge/notebook/page-text.js';
import { parseModelJson } from '../../models/model-output/parse-model-json.js';
import { DECISIONS_DOMAIN, describeAuthor, readDecisionPage } from '../decisions/decision-page.js';
import { asText } from '../wfp/protocol-fields.js';

/**
 * Names just the services that the readers below take apart, so a new source needs its service
 * added here.
 */
export type MemoryMdServices = Pick<
  RouteContext,
  | 'activeProfileId'
  | 'debugLog'
  | 'getKeystoneBaseDir'
  | 'keystoneIndexUtils'
  | 'notebookManager'
  | 'projectIndexUtils'
  | 'settingsManager'
>;

export type MemoryMdContent = {
  content: string;
  /** What had something to say. */
  sources: string[];
  /**
   * Counts headings and blank lines too: a section with two entries adds four.
   */
  lineCount: number;
};

/** Readers take in the first 200 lines or so: the longest file has a few less, so that each section is read. */
const MAX_RULES = 25;
/**
 * A rule costs two lines, one under Keystones and one under Known Gotchas, so 25 rules and 70
 * others already make 120 entries before any heading.
 */
const MAX_OTHER_KEYSTONES = 70;
const MAX_PROJECTS = 10;
const MAX_DECISIONS = 10;

/**
 * Typed as unknown so that `includes` accepts whatever a keystone has as its category, a missing
 * one too.
 */
const RULE_CATEGORIES: readonly unknown[] = ['constraint', 'rule'];

/** What is known of the user and their work, for tools that read a Markdown file before they begin. */
export function assembleContent(services: MemoryMdServices): Promise<MemoryMdContent> {
  // The reads have to start within this callback to be made for the `outside` audience.
  return runAs('outside', () => assemble(services));
}

async function assemble(services: MemoryMdServices): Promise<MemoryMdContent> {
  const { debugLog } = services;
  const keystones = await orNothing(readKeystones(services), 'keystones', debugLog);
  const rules = keystones.filter(isRule);
  // The order here is the order in the text. Known Gotchas names no source because it repeats
  // rules from the keystones already read; `source ?? []` then lets `flatMap` skip it.
  const sections = [
    { source: 'keystones', title: 'Keystones', lines: groupByCategory(keystones) },
    {
      source: 'projects',
      title: 'Projects',
      lines: await orNothing(describeProjects(services), 'projects', debugLog),
    },
    {
      title: 'Known Gotchas',
      lines: rules.map(({ category, content }) => `- [${category}] ${toLine(content, 200)}`),
    },
    {
      source: 'collaboration',
      title: 'Collaboration Style',
      lines: await orNothing(describeCollaboration(services), 'the working profile', debugLog),
    },
    {
      source: 'decisions',
      title: 'Recent Decisions',
      lines: await orNothing(describeDecisions(services), 'decisions', debugLog),
    },
    { source: 'settings', title: 'User Context', lines: describeUser(services) },
  ].filter(({ lines }) => lines.length > 0);
  const lines = sections.flatMap(({ title, lines }) => [`## ${title}`, ...lines, '']);
  return {
    content: lines.join('\n'),
    sources: sections.flatMap(({ source }) => source ?? []),
    lineCount: lines.length,
  };
}

/** A source that cannot be read costs only its own section. */
function orNothing<T>(entries: Promise<T[]>, source: string, debugLog: DebugLog): Promise<T[]> {
  // The readers passed in are async functions, so even an error thrown before their first `await`
  // arrives here as a rejection.
  return entries.catch(() => {
    debugLog(`[MemoryMD] ${source} could not be read and are left out`);
    return [];
  });
}

/** In the order of the index, newest first. */
async function readKeystones({ keystoneIndexUtils, getKeystoneBaseDir }: MemoryMdServices) {
  if (!keystoneIndexUtils) return [];
  const { approved = [] } = await keystoneIndexUtils.readIndex(getKeystoneBaseDir());
  // Defaults are filled in before the status is looked at, and superseded keystones go before the
  // caps, so that they use up no places.
  const current = approved
    .map(keystoneIndexUtils.hydrateDefaults)
    .filter(({ status }) => status !== 'superseded');
  // Rules and others are capped apart, so that many of one kind cannot crowd out the other: of 30
  // rules and 10 others, 25 and 10 stay.
  const chosen = new Set([
    ...current.filter(isRule).slice(0, MAX_RULES),
    ...current.filter((keystone) => !isRule(keystone)).slice(0, MAX_OTHER_KEYSTONES),
  ]);
  // Filtering the full list again brings back the order of the index, which the two slices had
  // split. The set compares by identity, so both must work on the same objects.
  return current.filter((keystone) => chosen.has(keystone));
}

function isRule({ category }: Keystone): boolean {
  return RULE_CATEGORIES.includes(category);
}

function groupByCategory(keystones: Keystone[]): string[] {
  // A set keeps the order of first appearance, so the category of the newest keystone comes first.
  const categories = new Set(keystones.map(categoryOf));
  return [...categories].flatMap((category) => [
    `### ${category.charAt(0).toUpperCase()}${category.slice(1)}`,
    ...keystones
      .filter((keystone) => categoryOf(keystone) === category)
      .map(({ content }) => `- ${toLine(content, 500) || '(empty)'}`),
  ]);
}

function categoryOf({ category }: Keystone): string {
  // An empty category counts as missing too, and shares its group with keystones filed under
  // `general`.
  return category || 'general';
}

async function describeProjects({ projectIndexUtils }: MemoryMdServices): Promise<string[]> {
  const { projects } = await projectIndexUtils.loadProjectsIndex();
  // Archived projects are dropped before the cut, so ten current ones are shown where there are
  // that many.
  return projects
    .filter(({ archived }) => !archived)
    .slice(0, MAX_PROJECTS)
    .map(({ name, description = '' }) => {
      // Projects made by the program only repeat their names there.
      const isTelling = description && description !== name && !/^project:/i.test(description);
      return `- **${toLine(name)}**${isTelling ? `: ${toLine(description, 120)}` : ''}`;
    });
}

async function describeCollaboration({
  notebookManager,
  activeProfileId,
}: MemoryMdServices): Promise<string[]> {
  const pages = await notebookManager.searchPages(activeProfileId, 'Working Profile', { titleOnly: true });
  // The search may also return pages whose titles merely contain these words.
  const page = pages.find(({ title }) => title === 'Working Profile');
  const profile = page && parseModelJson(await toPageText(page.content));
  // Covers a missing page as well as text that does not parse to the expected shape; either way
  // the section is left out.
  if (!isRecord(profile) || !isRecord(profile.workingStyle)) return [];
  return Object.entries(profile.workingStyle).map(([name, value]) => `- ${name}: ${toLine(asText(value))}`);
}

async function describeDecisions({ notebookManager, activeProfileId }: MemoryMdServices): Promise<string[]> {
  const pages = await notebookManager.listPages(activeProfileId, DECISIONS_DOMAIN);
  return Promise.all(
    pages.slice(0, MAX_DECISIONS).map(async ({ id, title, createdAt }: NotebookPageMeta) => {
      // A page that cannot be read still gives an entry from its title and date. Without this
      // catch, one failure would reject the whole `Promise.all` and cost the section.
      const page = await notebookManager.getPage(activeProfileId, id).catch(() => null);
      const choice = page ? findChoice(await toPageText(page.content)) : '';
      const author = page ? describeAuthor(await readDecisionPage(page)) : '';
      const date = createdAt ? ` (${dayOf(createdAt)})` : '';
      // The log ends its titles with the day.
      const topic = toLine(title).replace(/^decision:\s*| \(\d{4}-\d\d-\d\d\)$/gi, '') || 'Untitled';
      // An empty choice or author adds nothing, not even its dash or brackets. A full entry
      // without a date reads `- Cache — in memory (logged by an AI agent, not by the user)`.
      return `- ${topic}${date}${choice && ` — ${toLine(choice, 150)}`}${author && ` (${author})`}`;
    }),
  );
}

/** Below its heading, or after the word in pages that were written by hand. */
function findChoice(text: string): string {
  // Takes a single line, as `.` stops at a line break. The looser second pattern is tried only
  // where no such heading matches: `My choice: tea` gives `tea`.
  const [, choice = ''] = /^#+[ \t]*choice[ \t]*\n\s*(.*)/im.exec(text) ?? /choice:\s*(.*)/i.exec(text) ?? [];
  return choice;
}

function describeUser({ settingsManager }: MemoryMdServices): string[] {
  const { userName, preferredModel } = settingsManager.getSettings();
  return [
    ...(userName ? [`- User: ${toLine(userName)}`] : []),
    ...(preferredModel ? [`- Preferred model: ${toLine(preferredModel)}`] : []),
  ];
}

/** A line break would end the entry, and could begin a heading. */
function toLine(value: unknown, maxLength = Number.POSITIVE_INFINITY): string {
  // Whitespace is collapsed before the cut, so the limit counts only characters that are shown.
  return fitText(textOf(value).replace(/\s+/g, ' ').trim(), maxLength);
}
