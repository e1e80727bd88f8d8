import { z } from 'zod';
import { dayOf, excerpt, listLines } from './texts.js';

const limit = z.number().int().min(1).max(50).default(50);
const EXTENSIONS = 'com.kestrelbay';

/** Who the user is, what they have said, and what is known about a topic. */
export function createKnowledgeTools(application, getProfiles) {
  async function readProfile() {
    const { extensions, schema_version, generated_at, ...fields } = await application.get('/api/wfp/profile');
    const { keystones = [], dynamic_context } = extensions?.[EXTENSIONS] ?? {};
    return { fields, keystones, activity: dynamic_context, generatedAt: generated_at };
  }

  async function searchPages(query) {
    const { readable } = await getProfiles();
    const found = await Promise.all(
      readable.map((profileId) =>
        application.get('/api/notebook/pages/search', { profileId, q: query, limit: 10 }),
      ),
    );
    return found.flat();
  }

  return [
    {
      name: 'kestrelbay_get_wayfold',
      description:
        'Tells who the user is: profile, standing rules and preferences (keystones), and what they are busy with. Read it at the start of a session.',
      async run() {
        const { fields, keystones, activity, generatedAt } = await readProfile();
        const about = Object.entries(fields).map(
          ([name, value]) => `${name}: ${Array.isArray(value) ? value.join(', ') : value}`,
        );
        return [
          `# The user, as of ${dayOf(generatedAt)}`,
          ...about,
          '',
          '# Keystones',
          listLines(keystones.map(describeKeystone), 'None yet.'),
          ...(activity ? ['', '# Recent activity', JSON.stringify(activity)] : []),
        ].join('\n');
      },
    },
    {
      name: 'kestrelbay_knowledge_search',
      description:
        'What is known about a topic, file or error message: decisions with their reasons, rules, notebook pages. Use it first when you wonder why something is as it is.',
      inputSchema: {
        query: z.string().min(1).describe('One word or name that the texts would hold, such as "Kafka"'),
      },
      async run({ query }) {
        const word = query.trim().toLowerCase();
        const [{ keystones }, pages] = await Promise.all([readProfile(), searchPages(query)]);
        const rules = keystones.filter(({ content }) => content.toLowerCase().includes(word));
        const lines = [
          ...rules.map(describeKeystone),
          ...pages.map((page) => `${describePage(page)}\n  ${excerpt(page.content ?? '')}`),
        ];
        return listLines(lines, 'Nothing is known about that. Try another word for it.');
      },
    },
    {
      name: 'kestrelbay_memory_search',
      description:
        'Finds what the user said or was told in earlier conversations, with date. Use it for facts mentioned in passing.',
      inputSchema: { query: z.string().min(1).describe('What to look for, in plain words') },
      async run({ query }) {
        const { results } = await application.get('/api/wfp/search', { q: query, limit: 25 });
        const lines = results.map(
          ({ timestamp, origin, snippet }) => `- ${dayOf(timestamp)} (${origin}) ${snippet}`,
        );
        return listLines(lines, 'Nothing was found.');
      },
    },
    {
      name: 'kestrelbay_get_timeline',
      description: "Lists events of the user's life and work by date.",
      inputSchema: {
        query: z.string().optional().describe('Only events whose text holds it'),
        from: z.string().optional().describe('Such as 2024 or 2024-05-01'),
        to: z.string().optional(),
        limit,
      },
      async run(filter) {
        const { events, dated_keystones } = await application.get('/api/wfp/timeline', filter);
        const lines = events.map(({ date, summary }) => `- ${date}: ${summary}`);
        return listLines([...lines, ...dated_keystones.map(describeKeystone)], 'No events.');
      },
    },
    {
      name: 'kestrelbay_memory_stats',
      description: 'Tells how much the memory holds, of what kinds, and from which time.',
      async run() {
        const { total_entries, by_type, time_range } = await application.get('/api/wfp/stats');
        return { total_entries, by_type, time_range };
      },
    },
  ];
}

function describeKeystone({ category, content }) {
  return `- [${category}] ${content}`;
}

export function describePage({ id, title, breadcrumb, updatedAt }) {
  const { domain, subdomain } = breadcrumb;
  return `- ${[domain, subdomain].filter(Boolean).join(' / ')}: ${title} (${dayOf(updatedAt)}, pageId ${id})`;
}
