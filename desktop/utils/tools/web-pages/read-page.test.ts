/*
 * Runs whole pages through readPage, from markup to Markdown and facts, and raw answers through
 * decodePage. The pages are small models of an article, a discussion, a list of links and careless
 * markup, each checked for what must stay and, in the first two tests, for what must go. Further
 * cases feed about a million characters of broken markup, bytes whose headers mislead, and a
 * packed body that grows too large.
 */
import { gzipSync } from 'node:zlib';
import { expect, test } from 'vitest';
import { decodePage } from './decode-page.js';
import { readPage } from './read-page.js';

/**
 * One paragraph comes to about 240 characters, so tests choose by repetition whether a text passes
 * the 500 from which readPage also asks extractArticle.
 */
const prose = (about: string) =>
  `<p>${`Much can be said about ${about}, and here it is said at length. `.repeat(4)}</p>`;

// The title element adds the site's name to the heading, so the heading is taken as the title. The
// authors come from the linked data, which goes before any byline and lists two names.
test('of a news page, only the article remains, with its facts', async () => {
  const page = await readPage(`<!doctype html><html><head>
    <title>Tides run high – The Pier</title>
    <script type="application/ld+json">{"@graph": [{"@type": "WebSite"}, {"@type": "NewsArticle",
      "datePublished": "2026-05-01T08:00:00Z", "author": [{"name": "Ann Lee"}, {"name": "Bo Ek"}]}]}</script></head>
    <body><div id="onetrust-consent-sdk">${prose('cookies').repeat(9)}</div>
    <header><a href="/">The Pier</a><nav><ul><li><a href="/w">Weather</a></ul></nav></header>
    <main><article><h1>Tides run high <a href="#t">#</a></h1><p>By Ann Lee</p><div class="share-bar">Share on Z</div>
      ${prose('tides')}<h2>When to sail</h2>
      <table><tr><th>port<th>high | low<tr><td>Hull<td>12</table>
      <ol><li>Look at the table.<li>Ask:<ul><li>the warden</ul></ol>
      <pre><code><span class="hljs-comment">// at noon</span>\nsail(<br>  "Hull");</code></pre>
      <p>M&uuml;ller &amp; Co &lt;sail&gt;</p>
      <div class="related-articles"><a href="/1">Ten boats you must see</a></div></article>
    <section class="comments">${prose('the comments')}</section></main>
    <footer>© The Pier</footer><script>if (a < b) document.write("<p>menu</p>")</script></body></html>`);
  expect(page).toMatchObject({
    title: 'Tides run high',
    author: 'Ann Lee, Bo Ek',
    publishedAt: '2026-05-01T08:00:00Z',
  });
  // Splits before each "## " and keeps the mark with its part. Everything from the first such
  // heading on is then compared exactly, so a teaser, a comment or the footer after the article
  // would fail the test.
  const [, ...rest] = page.text.split(/\n(?=## )/);
  expect(page.text).toMatch(/^# Tides run high\n\nBy Ann Lee\n\nMuch can be said about tides/);
  expect(rest.join()).toBe(
    [
      '## When to sail\n',
      '| port | high \\| low |\n| --- | --- |\n| Hull | 12 |\n',
      '1. Look at the table.\n2. Ask:\n  - the warden\n',
      '```\n// at noon\nsail(\n  "Hull");\n```\n',
      'Müller & Co <sail>',
    ].join('\n'),
  );
});

test('lists around a long article are left out, though no name tells what they are', async () => {
  const list = `<h2>Boats</h2><ul>${'<li>Sold last week</li>'.repeat(5)}</ul>`;
  const article = `<div>${prose('tides').repeat(3)}</div>`;
  const { text } = await readPage(`<title>Tides</title><div>${list}${article}${list}</div>`);
  // No "#" may follow the opening words, which rules out the heading "Boats", and the text must
  // end with the article's own last word, which rules out the second list.
  expect(text).toMatch(/^Much can be said about tides[^#]*length\.$/);
});

test.each([
  [
    'a discussion keeps its comments',
    `<div class="comments">${['boats', 'nets', 'ropes'].map((about) => `<div class="comment">${prose(about)}</div>`).join('')}</div>`,
    ['boats', 'nets', 'ropes'],
  ],
  [
    'an overview keeps its links',
    `<table><tr><td><a href="1">Boats for sale</a><tr><td><a href="2">Nets for free</a></table>`,
    ['Boats for sale', 'Nets for free'],
  ],
  [
    'a page that is one form is read',
    `<form>${prose('boats')}<ul><li><a href="1">Nets</a></ul></form>`,
    ['about boats'],
  ],
  [
    'a page without end tags is read',
    `<title>x</title><h1>Boats<h2>Old ones<p>One<p>Two <b>three<table><tr><td>4<td>5<tr><td>6<td>7</table>`,
    ['# Boats', '## Old ones', 'One', 'Two three', '| 4 | 5 |', '| 6 | 7 |'],
  ],
])('%s', async (_, html, expected) => {
  const { text } = await readPage(html);
  for (const part of expected) expect(text).toContain(part);
});

test.each(['<', '<div>', '<a ', '</a', "<a b='", '<a =', '<p><table>', '<li>'])(
  'a page of nothing but %j keeps nobody waiting for ever',
  async (part) => {
    // The count may be a fraction, as with parts of three characters; repeat drops what lies
    // behind the point.
    const page = part.repeat(1_000_000 / part.length);
    expect(await readPage(`Hello ${page}`)).toMatchObject({ text: expect.stringMatching(/^Hello/) });
  },
);

const GREETING = 'Привет, как дела?';
/**
 * The greeting in KOI8-R, one byte for each character. The bytes are not valid UTF-8, so a wrong
 * header can be told from them.
 */
const IN_KOI8_R = Buffer.from('f0d2c9d7c5d42c20cbc1cb20c4c5ccc13f', 'hex');

// The header is right in the first case only. The next two name a wrong encoding, and the last two
// name none, so that the page's own declaration has to count.
test.each([
  ['text/html; charset=koi8-r', IN_KOI8_R],
  ['text/html; charset=utf-8', IN_KOI8_R],
  ['text/html; charset=windows-1252', Buffer.from(GREETING)],
  ['text/html', Buffer.concat([Buffer.from('<meta charset="koi8-r">'), IN_KOI8_R])],
  ['text/xml', Buffer.concat([Buffer.from('<?xml version="1.0" encoding="koi8-r"?>'), IN_KOI8_R])],
])('a page served as %s is read in its own letters', async (type, body) => {
  expect(await decodePage({ headers: { 'content-type': type }, body })).toContain(GREETING);
});

test('a packed page is unpacked, but not to any size', async () => {
  const unpack = (text: string) =>
    decodePage({ headers: { 'content-encoding': 'gzip' }, body: gzipSync(text) });
  expect(await unpack('Hello')).toBe('Hello');
  // Spaces pack to a tiny fraction of their size, so the limit has to apply to what comes out.
  // Going beyond it must reject rather than return a shortened page.
  await expect(unpack(' '.repeat(30_000_000))).rejects.toThrow();
});
