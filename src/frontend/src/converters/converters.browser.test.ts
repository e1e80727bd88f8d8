/*
 * Drives the converters screen in a real browser against a test server whose profile folder is
 * filled with small Grok chats. The tests share this server, its files and its projects, so their
 * order matters: the second one finds the picture that the first has written, and counts three
 * chats because the fourth file is not made until the third test. Where a server answer must be
 * fixed, the page's route is intercepted; the rest goes through the real server.
 */
import { appendFile, mkdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';

const server = await startTestServer();
/**
 * The folders match the source 'Grok' and the subfolder 'imported', with which the chats are later
 * converted and read.
 */
const folder = join(server.profileDir, 'memories', 'Grok', 'imported');
await mkdir(folder, { recursive: true });
for (const title of ['Lakes', 'Knots', 'Tides']) {
  const tags = ['speaker:user', 'source:grok', `conversation:${title}`, `title:${title}`];
  // The id is the title, so the only message of Tides is called 'Tides', by which the last test
  // looks for its node.
  const memory = { id: title, type: 'grok_conversation', content: `About ${title}`, tags };
  // One record to a line, closed by a line break, so that later tests can append whole records.
  await writeFile(
    join(folder, `${title}.jsonl`),
    `${JSON.stringify({ ...memory, timestamp: '2026-10-02T08:00:00Z' })}\n`,
  );
}

test('a talk is found by what was said in it, and shows its pictures', async () => {
  const media = join(server.profileDir, 'imported-media', 'grok');
  await mkdir(media, { recursive: true });
  // The size is given in the file itself, so that the browser can report a natural width of 40
  // once it has loaded.
  await writeFile(join(media, 'map.svg'), '<svg xmlns="http://www.w3.org/2000/svg" width="40" height="30"/>');
  const tags = ['speaker:assistant', 'source:grok', 'conversation:Lakes', 'title:Lakes'];
  const answer = { id: 'answer', type: 'grok_conversation', content: 'Row to the jetty', tags };
  // The id is the file name under imported-media/grok.
  const data = { imageRefs: [{ id: 'map.svg', width: 40, height: 30 }] };
  const line = JSON.stringify({ ...answer, timestamp: '2026-10-02T08:01:00Z', data });
  await appendFile(join(folder, 'Lakes.jsonl'), `${line}\n`);
  const page = await openInterface({ shell: server.host.shell, url: server.url });
  // The store knows what it has imported itself, and not what was written beside it.
  await page.route('**/api/converter/search?q=jetty', (route) =>
    route.fulfill({ json: { files: ['Grok/Lakes.jsonl'], messageIds: ['answer'] } }),
  );
  await page.getByRole('button', { name: 'Library', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Converters' }).click();
  await page.getByRole('searchbox', { name: 'Search your chats' }).fill('jetty');
  // No title contains 'jetty', so the one row left of three comes from the search answer.
  await expect.poll(() => page.getByRole('row').count()).toBe(1);
  const picture = page.getByRole('img', { name: 'Picture, 40 × 30' });
  // An image that failed to load would have a natural width of 0, so this shows more than that the
  // element is there.
  await expect.poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(40);
});

test('many conversations become projects at once, and those that fail are named', async () => {
  // Takes the name beforehand, so that the converted chat has to become 'Knots 2'.
  await server.post('/projects/create', { projectName: 'Knots' });
  const page = await openInterface({ shell: server.host.shell, url: server.url });
  // Refuses one chat of the three and lets the others through to the server, to show that a
  // failure does not stop the rest.
  await page.route('**/api/convert-file', (route) =>
    route.request().postDataJSON().filename === 'Tides.jsonl'
      ? route.fulfill({ status: 500, json: { error: 'The disk is full' } })
      : route.continue(),
  );
  await page.getByRole('button', { name: 'Library', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Converters' }).click();
  await page.getByLabel('Select all').check();
  await page.getByRole('button', { name: 'Add 3 to my projects' }).click();
  await page.getByText('Tides: The disk is full').waitFor();
  const rows = page.getByRole('row');
  // Polled, since the list is loaded anew after the work has ended. Tides failed, which leaves
  // two.
  await expect.poll(() => rows.filter({ hasText: 'in your projects' }).count()).toBe(2);

  // Lakes has its project already, so 'Continue here' opens that one and converts nothing.
  await rows.filter({ hasText: 'Lakes' }).click();
  await page.getByText('About Lakes').waitFor();
  await page.getByRole('button', { name: 'Continue here' }).click();
  // As a chat, with the place for the next message.
  await page.getByRole('textbox', { name: /^Message/ }).waitFor();
  const conversation = page.getByRole('region', { name: 'Conversation' });
  await conversation.getByText('About Lakes').waitFor();
  await conversation.getByRole('img', { name: 'map.svg' }).waitFor();
  const projects = (await server.get('/projects/list')).body;
  // Lakes stands here once, so going on with it made no second project, and the failed Tides left
  // none.
  expect(projects.map(({ name }: { name: string }) => name).sort()).toEqual(['Knots', 'Knots 2', 'Lakes']);
});

test('what a later import brings of a chat is there when the user goes on with it', async () => {
  // Written here and not at the top, where it would raise the count of the test before.
  const file = join(folder, 'Harbours.jsonl');
  const tags = ['source:grok', 'conversation:Harbours', 'title:Harbours'];
  // Appends one message as an import would. The day is put behind a zero, so it must have a single
  // digit.
  const say = (id: string, speaker: string, content: string, day: number) =>
    appendFile(
      file,
      `${JSON.stringify({
        ...{ id, timestamp: `2026-10-0${day}T08:00:00Z`, type: 'grok_conversation', content },
        tags: [`speaker:${speaker}`, ...tags],
      })}\n`,
    );
  await say('h1', 'user', 'Which harbour is deep?', 2);
  await say('h2', 'assistant', 'The northern one.', 2);
  // Converted while the chat has two messages; what is appended afterwards counts as later.
  const { body } = await server.post('/convert-file', {
    ...{ source: 'Grok', subfolder: 'imported', filename: 'Harbours.jsonl' },
  });
  // She has gone on with it here.
  const { graph } = (await server.get(`/graph/${body.graphId}`)).body;
  const data = {
    userMessage: 'And the cheapest?',
    interactionState: 'sent',
    timestamp: '2026-12-24T08:00:00Z',
  };
  // A message written on the canvas, tied to h2, the last one imported so far.
  graph.nodes.push({ id: 'own', type: 'grokInput', position: { x: 100, y: 600 }, data });
  graph.edges.push({ id: 'own', source: 'h2', target: 'own' });
  await server.post('/persist-graph', { graphId: body.graphId, graph });
  // Both come after the conversion, which gives the '2 new messages' in the row below.
  await say('h3', 'user', 'Is it frozen in winter?', 3);
  await say('h4', 'assistant', 'Never.', 3);

  const page = await openInterface({ shell: server.host.shell, url: server.url });
  await page.getByRole('button', { name: 'Library', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Converters' }).click();
  await page.getByRole('row').filter({ hasText: 'in your projects, 2 new messages' }).click();
  await page.getByRole('button', { name: 'Continue here' }).click();
  await page.getByText('2 newer messages from Grok were added, beside what you have written here').waitFor();
  const conversation = page.getByRole('region', { name: 'Conversation' });
  await conversation.getByText('Never.').waitFor();
  await conversation.getByText('The northern one.').waitFor();
  // The chat shows one branch at a time. h2 now has two successors, and the one opened leads over
  // h3 to h4, past the user's own message.
  expect(await conversation.getByText('And the cheapest?').count()).toBe(0);

  const saved = (await server.get(`/graph/${body.graphId}`)).body.graph;
  const links = saved.edges.map(({ source, target }: { source: string; target: string }) => source + target);
  // Each link is its two ids joined. h2 leads to both h3 and 'own', so the new messages were added
  // without cutting off what the user wrote.
  expect(links.sort()).toEqual(['h1h2', 'h2h3', 'h2own', 'h3h4']);
  // The messages taken were noted on the server, so asking again brings nothing and they cannot be
  // added twice.
  const later = await server.post('/converter/later-messages', { projectId: body.projectId });
  expect(later.body.chats).toEqual([]);
});

test('a chat that is deleted for good is gone from its project, too', async () => {
  const body = { source: 'Grok', subfolder: 'imported', filename: 'Tides.jsonl' };
  // Converted directly through the server, as the attempt in the second test was refused and left
  // no project.
  const { graphId } = (await server.post('/convert-file', body)).body;
  const page = await openInterface({ shell: server.host.shell, url: server.url });
  await page.getByRole('button', { name: 'Library', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Converters' }).click();
  const row = page.getByRole('row').filter({ hasText: 'Tides' });
  await row.click();
  await page.getByText('About Tides').waitFor();
  await page.getByRole('button', { name: 'Delete for good…' }).click();
  // Looked for within the dialog, because the button that opened it has nearly the same name.
  await page.getByRole('dialog').getByRole('button', { name: 'Delete for good' }).click();
  await page.getByText('The conversation is deleted for good.').waitFor();
  await row.waitFor({ state: 'detached' });
  const { nodes } = (await server.get(`/graph/${graphId}`)).body.graph;
  // The node has the id of its message, so deleting the chat must have taken it from the graph,
  // too.
  expect(nodes.filter(({ id }: { id: string }) => id === 'Tides')).toEqual([]);
  // The file itself remains, without its record.
  expect(await readFile(join(folder, 'Tides.jsonl'), 'utf8')).toBe('\n');
});
