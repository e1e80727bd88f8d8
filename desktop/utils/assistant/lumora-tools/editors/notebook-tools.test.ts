/*
 * Tests the notebook tools against a real page, made anew for each case through the notebook
 * manager. Rewrites of a whole page depend on what the model has read before, while edits of a
 * section or passage do not, so only the former tests begin with a read. Pages may hold HTML or
 * Markdown, and both are covered. The last test adds the user's consent, which stands between the
 * tool call and the write.
 */
import { expect, test } from 'vitest';
import { notePassage, notingPassages } from '#store/privacy/told-passages.js';
import { openLumoraTools } from '../test-lumora-tools.js';

/**
 * '### Sub' lies within 'Intro' and must go with it. The second `h2` has an attribute, bold text,
 * a hard space and an entity, so it is found only if headings are compared by their visible words.
 */
const SECTIONS =
  '<h2>Intro</h2><p>a</p><h3>Sub</h3><p>b</p><h2 class="t"><b>Plan</b>&nbsp; B &amp; C</h2><p>c</p>';

async function openPage(content: string) {
  const tools = await openLumoraTools();
  const { id } = await tools.notebookManager.createPage('anna', 'Boats', null, 'Trip', content);
  const runTool = tools.converse();
  return {
    ...tools,
    id,
    // Tools called this way share one conversation runner and get the page's id by themselves.
    call: (name: string, args: object) => runTool(name, { pageId: id, ...args }),
    // Goes past the tools, as the user's own typing does, so the version that the model knows
    // becomes outdated.
    write: (content: string) => tools.notebookManager.updatePage('anna', id, { content }),
    read: async () => (await tools.notebookManager.getPage('anna', id))!,
  };
}

test('a page is rewritten only as the model has read it', async () => {
  const { id, call, write, read, events, notebookManager } = await openPage('<p>Old</p>');
  const rewrite = () => call('update_notebook_page', { newContent: '<p>New</p>', title: ' Plan ' });
  expect(await rewrite()).toMatch(/^You have not read this page/);
  expect(await call('read-notebook-page', { asHtml: true })).toMatchObject({ id, text: '<p>Old</p>' });
  await write('<p>Old</p><p>What the user adds</p>');
  expect(await rewrite()).toMatch(/^The page has been changed since you read it/);
  // Neither refused rewrite may have announced a change.
  expect(events).toEqual([]);

  // A read as plain text is enough here, since the words are all that these paragraphs hold.
  expect(await call('read-notebook-page', {})).toMatchObject({ text: 'Old\n\nWhat the user adds' });
  expect(await rewrite()).toMatchObject({ success: true, newContentLength: 10, title: 'Plan' });
  expect(await read()).toMatchObject({ content: '<p>New</p>', title: 'Plan' });
  const [before] = await notebookManager.listVersions('anna', id);
  // The content that was replaced stays available as a version.
  expect(await notebookManager.readVersion('anna', id, before!.id)).toContain('What the user adds');
  // It knows its own words.
  expect(await call('update_notebook_page', { newContent: '', title: ' ' })).toMatchObject({ title: 'Plan' });
  expect(events).toMatchObject([{ type: 'page-updated', pageId: id }, { newContentLength: 0 }]);

  // Long enough to be clipped. The model then knows only a part, and a rewrite would lose the
  // rest.
  await write(`<p>${'a'.repeat(60_000)}</p>`);
  expect(await call('read-notebook-page', {})).toMatchObject({ clipped: true });
  expect(await rewrite()).toMatch(/^You have read only a part/);
});

// Plain text cannot carry these: a picture vanishes, and 10 to the power of 3 may look like 103. A
// text read therefore counts as partial, and only one with `asHtml` opens the way to a rewrite.
test.each([
  ['a picture', '<p>The bay</p><img src="data:image/png;base64,AAAA">'],
  ['a power of ten', '<p>10<sup>3</sup> seals</p>'],
  ['tasks', '<ul data-type="taskList"><li data-checked="true" data-type="taskItem"><p>Sails</p></li></ul>'],
])('a page with %s is rewritten only by a model that has seen more than its words', async (_, content) => {
  const { call } = await openPage(content);
  const rewrite = () => call('update_notebook_page', { newContent: '<p>The great bay</p>' });
  await call('read-notebook-page', {});
  expect(await rewrite()).toMatch(/^You have read only a part of this page.*`asHtml`/);
  await call('read-notebook-page', { asHtml: true });
  expect(await rewrite()).toMatchObject({ success: true });
});

// The warning does not stop the rewrite. Losing all three `li` is named by its tag; a fall from 4
// to 1 is more than half. From 4 to 2 is exactly half and passes without a warning, though the
// single `li` is gone.
test.each([
  ['<h2>A</h2><h2>B</h2><ul><li>1</li><li>2</li><li>3</li></ul>', '<h2>A</h2><h2>B</h2>', 'li (3 → 0).'],
  [
    '<h2>A</h2><p><em>a</em><strong>b</strong></p><li>',
    '<h2>A</h2>',
    'dropped from 4 to 1 (>50% reduction).',
  ],
  ['<h2>A</h2><p><em>a</em><strong>b</strong></p><li>', '<h2>A</h2><em>a</em>', undefined],
])('%s as %s: %s', async (content, newContent, warning) => {
  const { call } = await openPage(content);
  await call('read-notebook-page', {});
  const answer = await call('update_notebook_page', { newContent });
  expect(answer.success).toBe(true);
  if (warning) expect(answer.warning).toContain(warning);
  else expect(answer).not.toHaveProperty('warning');
});

// Matching ignores markup but not capitals, so '## plan b & c' fails. The level counts as well:
// 'Intro' is an `h2` and is not found as an `h3`.
test.each([
  ['## Intro', SECTIONS.replace('<p>a</p><h3>Sub</h3><p>b</p>', '<p>x</p>')],
  ['## Plan B & C', SECTIONS.replace('<p>c</p>', '<p>x</p>')],
  ['## plan b & c', 'heading "plan b & c" not found as an <h2>'],
  ['### Intro', 'heading "Intro" not found as an <h3>'],
])('the section %s is replaced', async (heading, expected) => {
  const { call, read } = await openPage(SECTIONS);
  const answer = await call('replace_notebook_section', { heading, newContent: '<p>x</p>' });
  // An expected page begins with a tag, an expected refusal does not.
  if (expected.startsWith('<')) expect((await read()).content).toBe(expected);
  else expect(answer).toContain(expected);
});

// The new content goes in as it was given, even HTML, with blank lines around it. The section ends
// at the next heading, so 'Crew' is untouched.
test.each([
  ['## Plan', '# Trip\n\n## Plan\n\n<p>x</p>\n\n## Crew\n\nAnn'],
  ['## Ports', 'heading not found in the current page'],
])('in a page that is kept as Markdown, the section %s is replaced', async (heading, expected) => {
  const { call, read } = await openPage('# Trip\n\n## Plan\n\n- Kiel\n- Kiel\n\n## Crew\n\nAnn');
  const answer = await call('replace_notebook_section', { heading, newContent: '<p>x</p>' });
  if (expected.startsWith('#')) expect((await read()).content).toBe(expected);
  else expect(answer).toContain(expected);
});

test('a table and tasks that a model writes in Markdown are some in the page, too', async () => {
  const { call, read } = await openPage('<h2>Plan</h2><p>a</p><h2>Crew</h2>');
  // Markdown for a page kept as HTML has to be converted on the way in; otherwise the pipes and
  // brackets would stand there as plain words.
  const newContent = '| Week | Port |\n|---|---|\n| 33 | Kiel |\n\n- [x] Sails\n- [ ] Ropes';
  await call('replace_notebook_section', { heading: '## Plan', newContent });
  const { content } = await read();
  // The `s` flag lets the dots run across line breaks, and the anchors make sure that both
  // headings still frame the new content.
  expect(content).toMatch(/^<h2>Plan<\/h2><table>.*<td>Kiel<\/td>.*data-checked="true".*<h2>Crew<\/h2>$/s);
  expect(await call('read-notebook-page', {})).toMatchObject({
    text: '## Plan\n\n| Week | Port |\n| --- | --- |\n| 33 | Kiel |\n\n- [x] Sails\n- [ ] Ropes\n\n## Crew',
  });
});

test('a passage of a page is replaced, and what is not there is told', async () => {
  const { call, read, beginTurn } = await openPage('<p>a</p><p>a b</p>');
  const replace = (find: string) => call('find_and_replace_in_notebook_page', { find, replace: '<p>c</p>' });
  expect(await replace('a')).toContain('appears 2 times in the current page content');
  expect(await replace('x')).toContain('Notebook content is HTML');
  // The lengths are those of the whole page, not of the passage: 8 + 10 characters before, 8 + 8
  // after.
  expect(await replace('<p>a b</p>')).toMatchObject({ oldLength: 18, newLength: 16 });
  expect((await read()).content).toBe('<p>a</p><p>c</p>');
  const gone = { pageId: 'gone', newContent: '', find: 'a', replace: 'b' };
  expect(await beginTurn()('update_notebook_page', gone)).toBe(
    'Failed to update notebook page: Page not found',
  );
  // These calls use `beginTurn` directly, because `call` would fill in the id of the existing
  // page. Each tool has its own wording for a missing page.
  expect(await beginTurn()('find_and_replace_in_notebook_page', gone)).toBe('Page not found: gone');
  expect(await beginTurn()('replace_notebook_section', {})).toBe('pageId is required.');
});

test('what the user keeps from other programs gets into a page that these may read only with a yes', async () => {
  const { call, read, userConsent, writeFile } = await openPage('<p>Pack a rope</p>');
  await writeFile('projects_index.json', { projects: [{ id: 'health', isPrivate: true }] });
  // The private passage is noted in the same run as the edit, so that the check has something to
  // compare the new text with.
  const write = (replace: string) =>
    notingPassages(async () => {
      notePassage('Doctor Weber says it is diabetes', { projectId: 'health' });
      return call('find_and_replace_in_notebook_page', { find: 'Pack a rope', replace });
    });
  userConsent.outcome = 'declined';
  // The replacement shares 'diabetes' with the passage noted from the private project, so the user
  // is asked, and the no keeps it from being written.
  expect(await write('Pack a rope and the insulin for your diabetes')).toMatch(/^Not done/);
  expect(userConsent.asked).toMatchObject([{ title: 'Write something private where others read it?' }]);
  // The outcome is still 'declined', so this success shows that a text without private words goes
  // through without needing a yes.
  expect(await write('Pack a rope and a tent')).toMatchObject({ success: true });
  expect((await read()).content).toBe('<p>Pack a rope and a tent</p>');
});
