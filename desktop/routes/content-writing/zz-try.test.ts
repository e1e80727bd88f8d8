/*
 * Prints how long the draft checks, the artifact stripping and the sitemap helpers take on large
 * inputs. It asserts nothing, so it fails only if something throws or the runner's time limit is
 * exceeded. The drafts are cut from one README in two sizes and tried both as Markdown and as
 * rendered HTML, while 50,000 generated addresses feed the sitemap part.
 */
import { readFileSync } from 'node:fs';
import { marked } from 'marked';
import { test } from 'vitest';
import { defaultPiece } from '../../../src/shared/writing-piece.js';
import { runAutoChecks } from './checks/auto-checks.js';
import { readDraft } from './checks/checked-draft.js';
import { checkDateline } from './checks/press-release-checks.js';
import { checkLlmIsms } from './checks/stock-phrases.js';
import { stripFinalizeArtifacts } from './draft-text/finalize-artifacts.js';
import { parseSitemapXml, urlToTitle } from './sitemap.js';

test('speed', () => {
  const all = readFileSync('node_modules/openai/README.md', 'utf8');
  // The first call is not timed, so one-off costs such as compiling and filling caches stay out of
  // the average of the five that follow.
  const time = (name: string, run: () => unknown) => {
    run();
    const t = performance.now();
    for (let i = 0; i < 5; i++) run();
    console.log(name, ((performance.now() - t) / 5).toFixed(2));
  };
  for (const size of [15000, 60000]) {
    const text = all.repeat(3).slice(0, size);
    const html = marked.parse(text) as string;
    const piece = { ...defaultPiece('blog'), draft: text, targetKeyword: 'ai' };
    const press = { ...piece, writingType: 'press_release' as const };
    console.log(size);
    time('checks', () => runAutoChecks(piece));
    time('checks html', () => runAutoChecks({ ...piece, draft: html }));
    time('checks press', () => runAutoChecks(press));
    time('read', () => readDraft(piece));
    time('read html', () => readDraft({ draft: html }));
    time('llm', () => checkLlmIsms(piece));
    time('dateline', () => checkDateline(press));
    time('strip', () => stripFinalizeArtifacts(text, ['x']));
  }
  const urls = Array.from({ length: 50000 }, (_, i) => `https://example.org/blog/some-page-${i}`);
  const map = urls.map((u) => `<url><loc>${u}</loc></url>`).join('\n');
  time('sitemap', () => parseSitemapXml(map));
  time('titles', () => urls.map(urlToTitle));
  time('url', () => urls.map((u) => new URL(u).pathname));
});
