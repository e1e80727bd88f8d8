import { dayOf, describeKeystone, toLine } from './texts.js';

/** What is known on a topic, best first: decisions, rules, pages of the notebook, and what was said. */
export async function findKnown(application, query) {
  const { decisions, gotchas, relatedPages, distilledTopics, memories } = await application.get(
    '/api/context-relevant',
    { query },
  );
  const pages = new Map([...relatedPages, ...distilledTopics].map((page) => [page.pageId, page]));
  return {
    records: [
      ...new Set([
        ...decisions.map(describeDecision),
        ...gotchas.map(describeKeystone),
        ...Array.from(pages.values(), describePage),
      ]),
    ],
    talk: memories.map(({ timestamp, content }) => `- [said ${dayOf(timestamp)}] ${toLine(content)}`),
  };
}

/** Those that a conversation has mentioned have no fields, only a text. */
function describeDecision({ topic, choice, rationale, content, project, timestamp, pageId }) {
  // Each project may have decided otherwise.
  const facts = ['decision', dayOf(timestamp), project].filter(Boolean).join(', ');
  const text = choice ? `${topic}: ${choice}. Why: ${rationale ?? 'not told'}` : content;
  return `- [${facts}] ${toLine(text)}${pageId ? ` (pageId ${pageId})` : ''}`;
}

function describePage({ title, preview, pageId }) {
  return `- ${toLine(title)} (pageId ${pageId}): ${toLine(preview)}`;
}
