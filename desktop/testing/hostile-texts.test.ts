import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { readMarkdownBlocks } from '#lib/markdown/markdown-blocks.js';
import { markdownToHtml } from '#lib/markdown/markdown-to-html.js';
import { nameHeldPictures } from '#shared/markdown/hide-data.js';
import { findLinks } from '#shared/markdown/links.js';
import { toPlainText, toPreview, toTypedPreview } from '#shared/markdown/plain-text.js';
import { htmlToMarkdownLite } from '#shared/texts/html-to-markdown-lite.js';
import { splitAtCode } from '#shared/texts/split-at-code.js';
import { findPictureType } from '#shared/values/picture-type.js';
import { extractTitleFromDraft } from '#shared/writing/draft-title.js';
import { findNamedPictures } from '#store/pictures/named-pictures.js';
import { tidyAnswer } from '../../src/backend/server/utils/importers/chatgpt/tidy-answer.js';
import { splitAtTime } from '../../src/backend/server/utils/importers/gemini/card-time.js';
import { readNumbers } from '../../src/frontend/src/canvas/nodes/chart/read-number.js';
import { readLegacyQuotations } from '../../src/frontend/src/writing/quotations/read-legacy-quotations.js';
import { parsePseudoCalls } from '../routes/chat/providers/gemini/pseudo-calls.js';
import { htmlToMarkdownForChecks } from '../routes/writing/checks/checked-draft.js';
import { extractDraftQuotes } from '../routes/writing/press-release/quote-candidates.js';
import { stripPressReleaseTail } from '../routes/writing/press-release/tail.js';
import { readDecisionPage } from '../utils/agents/decisions/decision-page.js';
import { readSection } from '../utils/assistant/lumora-tools/editors/section.js';
import { parseResponse } from '../utils/canvas/glimmerwork/read-reply.js';
import { parseSession } from '../utils/imports/claude-code-import/parse-session.js';
import { parseReflectionVerdict } from '../utils/jobs/dream-cycle/persona/parse-reflection-verdict.js';
import { readClaim } from '../utils/knowledge/keystones/claims.js';
import { splitHeader } from '../utils/knowledge/notebook/markdown-import/export-header.js';
import { writePlainLinks } from '../utils/knowledge/notebook/markdown-import/vault-links.js';
import { toNoteBody } from '../utils/sync/phone/note-text.js';
import { findCut } from '../utils/system/texts/find-cut.js';
import { findStrangeAddresses, knowingNamedPlaces } from '../utils/tools/consent/named-places.js';
import { CONSENT_NOTICE } from '../utils/tools/web-pages/find-article.js';
import { readPage } from '../utils/tools/web-pages/read-page.js';
import { toPrintableText } from '../utils/writing/documents/printable-text.js';
import { measureWorkMs } from './measure-work.js';

const folder = await mkdtemp(join(tmpdir(), 'hostile-'));
afterAll(() => rm(folder, { recursive: true }));

async function readSession(content: string) {
  const path = join(folder, 'session.jsonl');
  await writeFile(path, JSON.stringify({ type: 'user', uuid: '1', message: { role: 'user', content } }));
  return parseSession(path);
}
async function findPicture(text: string) {
  await writeFile(join(folder, 'a.txt'), text);
  return findNamedPictures(folder, [{ path: 'b.png' }]);
}
const readDecision = (text: string) =>
  readDecisionPage({ id: '1', title: 'Boat', content: `<p>${text}</p>`, createdAt: '' } as never);

const row = (part: string) => part.repeat(300_000 / part.length);

/** Whoever reads texts from outside by patterns has a line here, with what a careless pattern would take minutes for. */
test.each<[string, (text: string) => unknown, string]>([
  ['settings above Markdown', markdownToHtml, `---\n${row('-:\n')}`],
  ['links of a vault', writePlainLinks, row('![[')],
  ['links', findLinks, row('[a](b(')],
  ['formulas', markdownToHtml, `${row('\\\\($a ')}${row('x')}\\\\]`],
  ['cells of a table', markdownToHtml, `| a |\n| - |\n${row('`|``')}`],
  ['a drawing', (text) => findPictureType(Buffer.from(text)), `<!--${row('-->\n<!--')}`],
  ['settings above an exported page', splitHeader, `---\n${row('-:\n')}`],
  ['fences', splitAtCode, `${row('`')}\u2028x`],
  ['pictures in a text', nameHeldPictures, `![](data:image/png;base64,${'A'.repeat(1000)})${row('![')}`],
  ['tags of a page', htmlToMarkdownLite, row('<em>')],
  ['tags of a draft', htmlToMarkdownForChecks, row('<p>')],
  ['a headline', (text) => extractTitleFromDraft(text, 'press_release'), row('<h1>')],
  ['the end of a press release', stripPressReleaseTail, `News\n\n## About ${row(':')}x`],
  ['quotations', extractDraftQuotes, row('“')],
  ['quotations in single marks', extractDraftQuotes, row(" 'a")],
  ['footnotes', toPrintableText, row('[^a]: b\n')],
  ['older quotations', readLegacyQuotations, `A: “${row(' ')}x`],
  ['a keystone', (text) => readClaim(text, 'Anna'), `${row('.')}x`],
  ['sources of an answer', (text) => tidyAnswer(text, {}), row('【1†')],
  ['the time of an answer', (text) => expect(() => splitAtTime(text)).toThrow(), row(' ')],
  ['written calls', parsePseudoCalls, row('call:a(')],
  ['a decision', readDecision, row('decisionId: a topic: b projectId: ')],
  ['a session', readSession, `${row('\n')}x`],
  ['a verdict', parseReflectionVerdict, `${row('\n')}x`],
  ['a piece', parseResponse, `\`\`\`json${row('\n')}`],
  [
    'a heading',
    (heading) => expect(() => readSection({ heading, newContent: '' })).toThrow(),
    `#${row(' ')}\nx`,
  ],
  [
    'addresses in a call',
    (text) =>
      knowingNamedPlaces({ body: { message: text }, isByUser: true }, () => findStrangeAddresses({ text })),
    row('a@a'),
  ],
  ['tildes', markdownToHtml, '~1.'.repeat(30_000)],
  ['blanks in a preview', toPreview, `${row(' ')}x`],
  ['stars in a preview', toTypedPreview, `x${row('*')}x`],
  ['blanks behind a bullet', toPlainText, `- ${row(' ')}`],
  ['carriage returns', toPlainText, `${row('\r')}x`],
  ['carriage returns in an answer', readMarkdownBlocks, `${row('\r')}x`],
  ['names of pictures', findPicture, `${row('x')}${row('%20.png')}`],
  ['pictures in a saved text', (text) => findCut(text, ''), row('![](a')],
  ['a number in a chart', (text) => readNumbers([text]), `1${row(' ')}x`],
  ['a note of a phone', toNoteBody, `<p><a ${row('href="')}</p>`],
  ['blanks in a formula', readPage, `<math><mi>x${row(' ')}x</mi></math>`],
  [
    'marks on a formula',
    readPage,
    `<math>${'<acc><accPr><chr>ab</chr></accPr><e>'.repeat(50)}x${'</e></acc>'.repeat(50)}</math>`,
  ],
  ['a wide table', readPage, `<table><tr>${'<td colspan=50>1'.repeat(5000)}${'<tr>'.repeat(5000)}`],
  ['class names', (text) => CONSENT_NOTICE.test(text), row('cookie-')],
])('%s cannot hold everybody up', async (_what, read, text) => {
  // Some take a second, and three while other tests use the memory.
  expect(await measureWorkMs(() => read(text))).toBeLessThan(5000);
});
