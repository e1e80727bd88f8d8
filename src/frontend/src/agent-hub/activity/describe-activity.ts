import type { ActivityEntry } from '#shared/agents/agent-activity.js';
import { textOf } from '#shared/values/unknown-values.js';
import { nameClient } from './name-client.js';

/** What a request means to the user; the first that fits counts. */
const DEEDS: [request: RegExp, deed: string][] = [
  [/^GET \/(?:memory-search|memory\/search|wfp\/search|context-relevant)/, 'searched your memories'],
  [/^GET \/(?:session-brief|context-surface)/, 'asked what it should know before it begins'],
  [/^GET \/(?:wfp\/profile|context-profile|user-profile)/, 'read your profile'],
  [/^GET \/(?:wfp\/timeline|timeline)/, 'looked at your timeline'],
  // Reading one of them is a POST.
  [/^\w+ \/(?:list-ingested-documents|get-document-chunks)/, 'read in your documents'],
  [/^GET \/decisions/, 'looked up a decision'],
  [/^POST \/decisions/, 'noted a decision'],
  [/^GET \/journal/, 'read in its journal'],
  [/^POST \/(?:external-)?journal/, 'wrote into its journal'],
  [/^GET \/scratchpad/, 'read its notes'],
  [/^\w+ \/scratchpad/, 'changed its notes'],
  [/^GET \/collaboration-profile/, 'read how you like to work'],
  [/^\w+ \/collaboration-profile/, 'noted how you like to work'],
  [/^POST \/async-query/, 'asked several models'],
  [/^GET \/async-query/, 'fetched the answers of other models'],
  [/^GET \/notebook/, 'read in your notebook'],
  [/^POST \/notebook/, 'wrote a page into your notebook'],
  [/^GET \/projects/, 'looked at your projects'],
  [/^POST \/projects/, 'made a project'],
  [/^GET \/todos/, 'looked at your to-dos'],
  [/^POST \/todos/, 'added a to-do'],
  [/^GET \/ideas/, 'looked at your ideas'],
  [/^POST \/ideas/, 'added an idea'],
  [/^GET \/keystone/, 'read your keystones'],
  [/^POST \/keystone/, 'proposed a keystone'],
  [/^GET \/command-channel/, 'looked at what is open here'],
  [/^POST \/command-channel/, 'worked in your window'],
  [/^GET \/changes/, 'asked what has changed'],
  [/^GET \/(?:active-profile|partnerships)/, 'asked whose profile is open'],
  [/^POST \/\S*chat/, 'asked a model'],
  [/^(?:GET|HEAD) /, 'looked something up'],
];

/** One line of the log in words, with what it looked for. */
function describeActivity({ method, path, query, clientId, actor }: ActivityEntry): {
  who: string;
  deed: string;
  subject: string;
} {
  const request = `${method} ${path.replace(/^\/api(?=\/)/, '')}`;
  return {
    who: clientId ? nameClient(clientId) : actor === 'llm-agent' ? 'A coding assistant' : 'A program',
    deed: DEEDS.find(([pattern]) => pattern.test(request))?.[1] ?? 'changed something',
    subject: textOf(query.q) || textOf(query.query),
  };
}

export type ActivityGroup = ReturnType<typeof describeActivity> & { key: string; entries: ActivityEntry[] };

/** What a program did several times on end is one line. */
export function groupActivity(entries: readonly ActivityEntry[]): ActivityGroup[] {
  const groups: ActivityGroup[] = [];
  for (const entry of entries) {
    const told = describeActivity(entry);
    const last = groups.at(-1);
    if (
      last &&
      last.entries[0]!.actor === entry.actor &&
      last.who === told.who &&
      last.deed === told.deed &&
      last.subject === told.subject
    ) {
      last.entries.push(entry);
      // Newer entries come in front, and the open line has to stay the same.
      last.key = keyOf(entry);
    } else groups.push({ ...told, key: keyOf(entry), entries: [entry] });
  }
  return groups;
}

function keyOf({ timestamp, method, path }: ActivityEntry): string {
  return `${timestamp} ${method} ${path}`;
}
