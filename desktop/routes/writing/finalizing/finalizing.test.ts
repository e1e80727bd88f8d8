/*
 * Checks what finalizing does to posts and press releases, through requests to one test server
 * shared by the tests. Each test creates its own piece, queues model replies or failures where it
 * needs them, and compares the returned text, schemas and assessment. Later steps within a test
 * build on what earlier runs stored with the piece, so their order matters.
 */
import { expect, test } from 'vitest';
import { startWriting } from '../writing-test-server.js';

const writing = await startWriting();
const { provider, createPiece, post, patch } = writing;

const LEAD = "**Here's what you'll learn when you read this article:**";
/**
 * One answer with much to clean: 250 letters for a description that may have 200, an empty
 * takeaway, a bullet sign, and a question without an answer. "5. May" must keep its number.
 */
const ANSWER = JSON.stringify({
  metaDescription: 'm'.repeat(250),
  takeaways: ['5. May is the day.', '', '• Two.'],
  faq: [{ q: '**Why?**', a: 'Because.' }, { q: 'No answer' }],
});
const DRAFT = '# “Notes”\n\nFirst paragraph.\n\n## Sources and further reading\n\nA book';
/**
 * The summary belongs below the title and the questions before the sources. Curly quotes become
 * straight ones.
 */
const FINAL = `# "Notes"\n\n${LEAD}\n\n- 5. May is the day.\n- Two.\n\nFirst paragraph.\n\n## Frequently Asked Questions\n\n**Why?**\n\nBecause.\n\n\n## Sources and further reading\n\nA book`;

async function finalize(pieceId: string, answer = ANSWER) {
  provider.reset();
  // Two model calls are expected, and both get the same answer, so it does not matter which comes
  // first.
  for (const _call of ['description', 'components']) provider.reply(answer);
  return (await post('/content/finalize', { pieceId })).body;
}

test('a post gets a summary, questions and a description, and each only once however often it runs', async () => {
  const { id } = await createPiece({ draft: DRAFT });
  const first = await finalize(id);
  expect(first.finalize).toMatchObject({
    finalDraft: FINAL,
    metaDescription: 'm'.repeat(200),
    inputDraft: DRAFT,
    schema: { '@type': 'Article', headline: '"Notes"' },
    faqSchema: { mainEntity: [{ name: 'Why?', acceptedAnswer: { text: 'Because.' } }] },
    assessment: expect.stringMatching(
      /^Finalized: stripped .*\. extracted 2 bullet takeaways\. generated 1 FAQ pair for .* synthesized\. Punctuation normalized \(2× .*\)\.$/,
    ),
  });
  expect(first.piece).toMatchObject({ draft: DRAFT, finalizeOutput: first.finalize });
  // The finished text becomes the draft, so a block that was not recognised from the run before
  // would show up twice.
  await patch(`/content/pieces/${id}`, { draft: FINAL });
  expect((await finalize(id)).finalize.finalDraft).toBe(FINAL);

  provider.reset();
  // With both calls failing, the description, summary and questions of the run before have to
  // survive.
  for (const _call of ['description', 'components']) provider.fail(401, 'invalid x-api-key');
  const { finalize: kept } = (await post('/content/finalize', { pieceId: id })).body;
  const { metaDescription, bulletSummary, faqs } = first.finalize;
  expect(kept).toMatchObject({ finalDraft: FINAL, metaDescription, bulletSummary, faqs });
  expect(kept.assessment).not.toMatch(/generated|extracted/);
  expect(kept.note).toMatch(/^Not written: meta description, summary, FAQ\..* invalid x-api-key \(Put in/);
});

test("the author's own summary, questions and sources stay, without others beside them", async () => {
  // Nothing was finalized for this piece before, so its blocks count as the author's, and the
  // model's takeaways and questions are left out.
  const draft = `# Notes\n\n${LEAD}\n\n- Mine.\n\nText\n\n## Frequently Asked Questions\n\n**Mine?**\n\nYes.\n\n## Sources\n\n- A book`;
  const { id } = await createPiece({ draft });
  expect((await finalize(id)).finalize).toMatchObject({
    finalDraft: draft,
    bulletSummary: [],
    faqs: [],
    faqSchema: null,
  });
});

test('without any model the text is ready all the same', async () => {
  const { id } = await createPiece({ draft: 'AB-1: Text', title: 'T' });
  expect((await finalize(id, 'Sorry.')).finalize).toMatchObject({
    finalDraft: 'Text',
    assessment:
      'Finalized: stripped AB-XX scaffolding labels. Article + FAQPage JSON-LD schemas synthesized.',
    schema: { headline: 'T', description: 'T' },
  });
});

test('a press release ends with its organisation, once, and needs no model', async () => {
  const { body } = await post('/content/press-profiles', {
    label: 'Main',
    boilerplate: 'Acme makes notes.',
    organization: { name: 'Acme' },
  });
  const draft = '# Acme opens\n\nLead\n\n## About Acme\n\nOld\n\n###';
  const { id } = await createPiece({ draft, releaseDate: '2026-05-17' }, 'press_release');
  provider.reset();
  const run = async () => (await post('/content/finalize', { pieceId: id })).body.piece.finalizeOutput;
  // The piece has no profile yet: the old text about Acme stays, and only a line end is added.
  expect(await run()).toMatchObject({ finalDraft: `${draft}\n`, schema: null });

  await patch(`/content/pieces/${id}`, { pressProfileId: body.profile.id });
  const finalDraft = '# Acme opens\n\nLead\n\n## About Acme\n\nAcme makes notes.\n\n###\n';
  expect(await run()).toMatchObject({
    finalDraft,
    schema: { headline: 'Acme opens', datePublished: '2026-05-17' },
  });
  await patch(`/content/pieces/${id}`, { draft: '<h1>Acme</h1><p>Lead</p>' });
  expect((await run()).finalDraft).toBe(
    '<h1>Acme</h1><p>Lead</p><h2>About Acme</h2><p>Acme makes notes.</p><p>###</p>',
  );
  // Covers all three runs, as the provider was last reset before the first.
  expect(provider.requests).toEqual([]);
});
