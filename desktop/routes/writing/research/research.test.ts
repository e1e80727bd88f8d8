/*
 * Runs the research route against a test server whose model replies and web results are set by
 * each test. The replies are used in the order in which they are queued: the first answers the
 * query prompt, the second the ranking prompt. All tests share one server, so its state is emptied
 * before each of them.
 */
import { beforeEach, expect, test } from 'vitest';
import { startWriting } from '../writing-test-server.js';

const writing = await startWriting();
const { provider, createPiece, post } = writing;

const research = (pieceId: string, request: object = {}) =>
  post('/content/research', { pieceId, searchDepth: 'QUICK', ...request });
const page = (url: string) => ({ title: `About ${url}`, url, snippet: 'x'.repeat(700) });

beforeEach(() => {
  provider.reset();
  writing.queries.length = 0;
  // Setting the length empties the existing array instead of putting a new one in its place.
  writing.webResults.length = 0;
});

test('pages of others are found, and ranked by a model that can make none up', async () => {
  const { id } = await createPiece({ title: 'Tides', sitemapUrl: 'https://www.mine.org/sitemap.xml' });
  // The piece's own host and the excluded host have to disappear, even when written with a
  // capital, and so does the text that is no address.
  writing.webResults.push(
    page('https://mine.org/a'),
    page('https://Blocked.com/a'),
    page('https://sub.blocked.com/a'),
    page('https://b.org/Page?utm=1'),
    page('https://b.org/page#top'),
    page('not an address'),
    page('https://c.org/'),
  );
  // The code fence has to be tolerated, and of the three entries only the first is expected among
  // the queries at this depth.
  provider.reply('```json\n["tide tables", "second", ""]\n```');
  // The invented address must be dropped and the second c.org pick ignored. Spaces and the capital
  // in the first one must not prevent the match, and a missing rationale becomes an empty string.
  provider.reply(
    JSON.stringify([
      { url: 'https://invented.org/', rationale: 'x' },
      { url: ' https://C.org/ ', rationale: 'y'.repeat(400) },
      { url: 'https://c.org/', rationale: 'again' },
      { url: 'https://b.org/Page?utm=1' },
    ]),
  );
  const { status, body } = await research(id, { excludedDomains: [' https://www.blocked.com/path ', ''] });
  // Long texts come back cut: the rationale from 400 characters to 300, the snippet from 700 to
  // 600.
  expect({ status, body }).toMatchObject({
    status: 200,
    body: {
      candidates: [
        { url: 'https://c.org/', host: 'c.org', query: 'tide tables', rationale: 'y'.repeat(300) },
        { url: 'https://b.org/Page?utm=1', snippet: 'x'.repeat(600), rationale: '' },
      ],
      queries: ['tide tables'],
      provider: 'fallback',
      excludedHosts: ['mine.org', 'blocked.com'],
      searchErrors: [],
    },
  });
  // Number 1 shows that the two results before it were removed ahead of the ranking, and that
  // excluding blocked.com leaves its subdomains in.
  expect(writing.readLastPrompt()).toContain('1. [sub.blocked.com]');
});

test('without a usable ranking the pages come as they were found', async () => {
  const { id } = await createPiece({ title: 'Tides' });
  writing.webResults.push(...Array.from({ length: 5 }, (_, index) => page(`https://${index}.org/`)));
  // `null` stands for a call to the model that fails; the other case is a reply without any JSON.
  for (const ranking of ['I would take the first one.', null]) {
    provider.reply('{"queries": ["offline", "tides"]}');
    if (ranking) provider.reply(ranking);
    else provider.fail(401, 'invalid x-api-key');
    const { body } = await research(id, { searchDepth: 'thorough', resultCount: 1 });
    expect(body).toMatchObject({
      rankingFailed: true,
      searchErrors: ['"offline": No search service could be reached'],
      ...(!ranking && { message: expect.stringContaining('invalid x-api-key') }),
    });
    // Three of the five pages are expected, although the request asks for one.
    expect(body.candidates).toHaveLength(3);
  }
});

test('finding nothing is told apart from having nothing to look for', async () => {
  const { id } = await createPiece();
  // With neither a title nor a direction there is nothing to search for, so no model reply is
  // queued.
  expect(await research(id)).toMatchObject({ status: 400 });
  for (const [query, message] of [
    ['offline', 'No search service could be reached'],
    ['hangs', 'No answer came in time'],
    ['rare', 'no usable results'],
  ]) {
    provider.reply(JSON.stringify([query]));
    expect((await research(id, { narrowDirection: 'tides' })).body).toMatchObject({
      candidates: [],
      message: expect.stringContaining(message!),
    });
  }
  // Without queries the search cannot go on, whereas a useless ranking still leaves the found
  // pages to show.
  provider.reply('Sorry, I have no idea.');
  expect(await research(id, { narrowDirection: 'tides' })).toMatchObject({ status: 502 });
});
