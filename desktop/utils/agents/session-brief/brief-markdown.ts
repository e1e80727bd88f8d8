/*
 * Turns the gathered sections of a brief into one Markdown text. The sections are first paired
 * with their headings, then those without lines fall out together with their heading, and the rest
 * are joined with a blank line after each. Nothing is loaded or filtered here, so whatever must
 * not be told has to be left out before.
 */
import { toLine } from '#shared/texts/to-line.js';
import { localDay } from '#shared/values/local-day.js';

/** What a brief tells, for agents that want it in parts. */
export type BriefSections = {
  identity: { keystoneCount: number; items: string[] } | null;
  partnerObservations: { content: string; category: string; from: string }[];
  activeProject: {
    id: string;
    name: string;
    description: string | null;
    lastActivity: string | null;
  } | null;
  /**
   * Only `summary` reaches the Markdown; `type` and `timestamp` are there for whoever takes the
   * sections themselves.
   */
  recentContext: { type: string; summary: string; timestamp: string | null }[];
  openQuestions: { content: string; source: string; createdAt: string | null }[];
  knownGotchas: { content: string; category: string }[];
  collaborationSummary: string | null;
  recentObservations: { note: string; category: string }[];
};

export function writeBrief(sections: BriefSections): string {
  const { identity, collaborationSummary, partnerObservations, activeProject } = sections;
  // The order here is the order in the text. An identity without items still gives the line with
  // the count, so only null drops its heading.
  const blocks: [heading: string, lines: string[]][] = [
    [
      '## Identity',
      identity ? listItems([...identity.items, `${identity.keystoneCount} total keystones active`]) : [],
    ],
    ['## Partnership', collaborationSummary ? [toLine(collaborationSummary)] : []],
    ['## Relationship Context', listItems(sections.recentObservations.map(({ note }) => note))],
    [
      `## Partner Observations (from ${partnerObservations[0]?.from || 'partner'})`,
      listItems(partnerObservations.map(({ content }) => content)),
    ],
    ['## Active Project', activeProject ? describeProject(activeProject) : []],
    ['## Recent Context', listItems(sections.recentContext.map(({ summary }) => summary))],
    [
      '## Known Gotchas',
      listItems(sections.knownGotchas.map(({ category, content }) => `[${category}] ${content}`)),
    ],
    [
      '## Pending Items',
      listItems(sections.openQuestions.map(({ content, source }) => `${content} *(${source})*`)),
    ],
  ];
  // With no section left, the result is the title and a line break.
  const told = blocks.filter(([, lines]) => lines.length > 0);
  return ['# Session Brief', '', ...told.flatMap(([heading, lines]) => [heading, ...lines, ''])].join('\n');
}

/**
 * The day has its own line and is left out when null. A project "api" without a description gives
 * just `**api**`.
 */
function describeProject({ name, description, lastActivity }: NonNullable<BriefSections['activeProject']>) {
  return [
    `**${toLine(name)}**${description ? `: ${toLine(description)}` : ''}`,
    ...(lastActivity ? [`Last activity: ${localDay(lastActivity)}`] : []),
  ];
}

/** One line for each: a break in a text could begin a heading. */
function listItems(items: string[]): string[] {
  return items.map((item) => `- ${toLine(item)}`);
}
