import { z } from 'zod';
import { findKnown } from '../mcp-bridge/known-texts.js';
import { projectName } from '../mcp-bridge/project-name.js';
import { dayOf, describeKeystone, listLines, toLine, withoutSessionFacts } from '../mcp-bridge/texts.js';

const MAX_EVENTS = 50;
const MAX_MEMORIES = 25;
const EXTENSIONS = 'com.kestrelbay';
/** "yesterday" would find no events, as if there were none. */
const DAY = z.string().regex(/^\d{4}(-\d\d){0,2}$/, 'Give it such as 2024, 2024-05 or 2024-05-01');

/** Who the user is, what they have said, and what is known about a topic. */
export function createKnowledgeTools(application) {
  return [
    {
      name: 'kestrelbay_get_wayfold',
      description:
        'Tells who the user is: profile, standing rules and preferences (keystones), and what they have been busy with. Read it at the start of a session.',
      inputSchema: {
        project: projectName.describe('The name of the project at hand, or the folder of its repository'),
      },
      async run({ project }) {
        const [{ extensions, schema_version, generated_at, ...fields }, { sections }] = await Promise.all([
          application.get('/api/wfp/profile'),
          application.get('/api/session-brief', { scope: 'full', projectId: project }),
        ]);
        const keystones = extensions?.[EXTENSIONS]?.keystones ?? [];
        const { activeProject, recentContext } = sections;
        const activity = recentContext.map(
          ({ timestamp, summary }) => `- ${dayOf(timestamp)} ${toLine(summary)}`,
        );
        return [
          `# The user, as of ${dayOf(generated_at)}`,
          ...Object.entries(fields).map(([name, value]) => `${name}: ${[value].flat().join(', ')}`),
          ...(activeProject ? [`project: ${activeProject.name}`] : []),
          '',
          '# Keystones',
          listLines(keystones.map(describeKeystone), 'None yet.'),
          '',
          '# Recent activity',
          listLines(activity, 'Nothing in the last days.'),
        ].join('\n');
      },
    },
    {
      name: 'kestrelbay_knowledge_search',
      description:
        'What is known about a topic, file or error message: decisions with their reasons, rules, notebook pages. Use it first when you wonder why something is as it is.',
      inputSchema: { query: z.string().min(1) },
      async run({ query }) {
        const { records } = await findKnown(application, query);
        return listLines(records, 'Nothing is known about that.');
      },
    },
    {
      name: 'kestrelbay_memory_search',
      description:
        'Finds what the user said or was told in earlier conversations, with date. Use it for facts mentioned in passing.',
      inputSchema: { query: z.string().min(1).describe('What to look for, in plain words') },
      async run({ query }) {
        const { results } = await application.get('/api/wfp/search', { q: query, limit: MAX_MEMORIES });
        const lines = results.map(
          ({ timestamp, origin, snippet }) =>
            `- ${dayOf(timestamp)} (${origin}) ${withoutSessionFacts(toLine(snippet))}`,
        );
        return listLines(lines, 'Nothing was found.');
      },
    },
    {
      name: 'kestrelbay_get_timeline',
      description: `Lists events of the user's life and work by date, at most ${MAX_EVENTS}.`,
      inputSchema: {
        query: z.string().optional().describe('Only events whose text holds it'),
        from: DAY.optional().describe('Such as 2024 or 2024-05-01'),
        to: DAY.optional(),
      },
      async run(filter) {
        const parameters = { ...filter, limit: MAX_EVENTS };
        const { events, total, dated_keystones } = await application.get('/api/wfp/timeline', parameters);
        const lines = events.map(({ date, summary }) => `- ${date}: ${summary}`);
        const left = total - events.length;
        if (left > 0) lines.push(`${left} more: narrow it by "from", "to" or "query".`);
        return listLines([...lines, ...dated_keystones.map(describeKeystone)], 'No events.');
      },
    },
    {
      name: 'kestrelbay_memory_stats',
      description: 'Tells how much the memory holds, of what kinds, and from which time.',
      async run() {
        const { total_entries, by_type, time_range } = await application.get('/api/wfp/stats');
        // The links between memories are five times as many, and nobody has said them.
        const { related_edge: linkCount = 0, ...counts } = by_type;
        return { total_entries: total_entries - linkCount, by_type: counts, time_range };
      },
    },
  ];
}
