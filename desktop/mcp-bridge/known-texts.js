import { dayOf, describeKeystone, toLine } from './texts.js';

/** What the application cuts its texts to. */
const LONGEST_CHOICE = 200;
const LONGEST_TEXT = 300;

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
        ...gotchas.map((gotcha) => describeKeystone({ ...gotcha, content: markCut(gotcha.content) })),
        ...Array.from(pages.values(), describePage),
      ]),
    ],
    talk: memories.map(
      ({ timestamp, content }) => `- [said ${dayOf(timestamp)}] ${toLine(markCut(content))}`,
    ),
  };
}

/** Those that a conversation has mentioned have no fields, only a text. */
function describeDecision({ topic, choice, rationale, content, project, timestamp, pageId }) {
  // Each project may have decided otherwise.
  const facts = ['decision', dayOf(timestamp), project].filter(Boolean).join(', ');
  const mark = pageId ? '… (cut, read pageId)' : undefined;
  const text = choice
    ? `${topic}: ${markCut(choice, LONGEST_CHOICE, mark)}. Why: ${markCut(rationale ?? 'not told', LONGEST_TEXT, mark)}`
    : markCut(content, LONGEST_TEXT, mark);
  return `- [${facts}] ${toLine(text)}${pageId ? ` (pageId ${pageId})` : ''}`;
}

function describePage({ title, preview, pageId }) {
  return `- ${toLine(title)} (pageId ${pageId}): ${toLine(preview)}`;
}

/** What is missing may be an "except". Where the last sign would have been torn apart, the text ends before it. */
function markCut(text, longest = LONGEST_TEXT, mark = '…') {
  return text.length < longest - 1 ? text : `${text}${mark}`;
}
