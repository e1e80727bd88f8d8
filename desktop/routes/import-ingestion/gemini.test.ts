/*
 * Tests the Gemini import through its routes, with pages built here in the form of a Google
 * Takeout export. PAGE and ENTRIES hold the same activities as HTML and as JSON, so sending one
 * after the other shows whether duplicates are found across both kinds. Each test opens a profile
 * of its own, sends a folder or an upload, and compares the answer with the files written to the
 * profile. The cases go from whole exports to times in many languages, chats grouped by time,
 * deleted chats and refusals.
 */
import { createHash } from 'node:crypto';
import { readdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { MemoryManager } from '#store/memory-manager.js';
import { createGeminiImportRoutes } from './gemini.js';
import { openImportProfile, packZip, type StoredMessage, writeFiles } from './test-import-profile.js';

type Card = { text: string; chat?: string };

/**
 * The kind is put into the class attribute as it is, so it can bring a second class along, as
 * "body-1 mdl-typography--text-right" does.
 */
const cell = (kind: string, content: string) =>
  `<div class="content-cell mdl-cell mdl-cell--6-col mdl-typography--${kind}">${content}</div>`;

/** A page as Google makes it, the newest card first. */
function createPage(...cards: Card[]): string {
  const parts = cards.map(({ text, chat }) => {
    // The link in the caption is the only place that names the chat. A card without one can be
    // grouped only by its time.
    const link = chat ? `<a href="https://gemini.google.com/app/${chat}">…</a>` : '';
    const cells = [
      cell('body-1', text),
      cell('body-1 mdl-typography--text-right', ''),
      cell('caption', `<b>Products:</b><br>${link}`),
    ];
    return `<div class="outer-cell mdl-cell mdl-cell--12-col mdl-shadow--2dp"><div class="mdl-grid">${cells.join('')}</div></div>`;
  });
  // The style names outer-cell ahead of the first card, so looking for the bare class name would
  // hit the style and not a card.
  return `<html><head><style>.outer-cell{}</style></head><body>${parts.join('')}</body></html>`;
}

/**
 * One picture lies beside the page and one is on the web. Only pike.png is expected among the
 * imageRefs of the message.
 */
const DRAWN = '<p>A pike.</p><img src="pike.png" class="image-preview"><img src="https://a.org/b.png">';
const TABLE =
  '<p>Four miles.</p><table><tr><th>Wind</th><th>h</th></tr><tr><td>none</td><td>1</td></tr></table>';

/**
 * The two cards of chat a1 have b2 between them, so neighbours cannot be taken for one chat. The
 * spaces vary on purpose of the test: narrow and non-breaking ones, as characters and as an
 * entity, stand beside plain ones.
 */
const PAGE = createPage(
  { text: 'Selected preferred draft<br>Oct 2, 2026, 9:20:00\u202fAM PDT<br>' },
  { text: 'Created Gemini Canvas titled Plan<br>Oct 2, 2026, 9:10:00\u202fAM PDT<br><p>Week 1</p>' },
  { chat: 'a1', text: 'Prompted\u00a0And in km?<br>Oct 2, 2026, 8:41:30\u202fAM PDT<br>' },
  { chat: 'b2', text: `Prompted Draw a pike &lt;side view&gt;<br>Oct 2, 2026, 8:40:47 AM PDT<br>${DRAWN}` },
  {
    chat: 'a1',
    text: `Prompted&nbsp;How far is it?<br>Answer in<br>- km<br>Attached 2 files.<br>-  <a href="sea%20chart.png">chart.png</a><br>-  <a href="log.pdf">log.pdf</a><br>Oct 2, 2026, 8:35:03 AM PDT<br>${TABLE}`,
  },
);

/** The same cards, had the user chosen JSON. */
const ENTRIES = [
  { title: 'Selected preferred draft', time: '2026-10-02T16:20:00.286Z' },
  {
    title: 'Created Gemini Canvas titled Plan',
    time: '2026-10-02T16:10:00.286Z',
    safeHtmlItem: [{ html: '<p>Week 1</p>' }],
  },
  {
    title: 'Prompted And in km?',
    time: '2026-10-02T15:41:30.286Z',
    titleUrl: 'https://gemini.google.com/app/a1',
  },
  {
    title: 'Prompted Draw a pike <side view>',
    time: '2026-10-02T15:40:47.286Z',
    titleUrl: 'https://gemini.google.com/app/b2',
    safeHtmlItem: [{ html: DRAWN }, { html: '<p>Another draft</p>' }],
  },
  {
    title: 'Prompted How far is it?\nAnswer in\n- km',
    time: '2026-10-02T15:35:03.286Z',
    titleUrl: 'https://gemini.google.com/app/a1',
    attachedFiles: ['sea chart.png', 'log.pdf'],
    safeHtmlItem: [{ html: TABLE }],
  },
];

/**
 * The tags have a fixed order, with the speaker at 0 and the conversation at 3. A chat file that
 * is missing gives an empty list, so the comparison fails with a readable difference instead of a
 * type error.
 */
const summarize = (messages: StoredMessage[] = []) =>
  messages.map(({ timestamp, tags, content }) => `${timestamp} ${tags[0]} ${tags[3]} ${content}`);

test('chats and their pictures are found from the top of an export, once for both kinds of it', async () => {
  const { api, upload, profileRoot, readImported } = await openImportProfile(createGeminiImportRoutes);
  const folder = join(profileRoot, 'export');
  // The Search page has cards of the same form but must not be chosen. The picture other.png is
  // shown by no card, and log.pdf is attached to a prompt but absent from the folder.
  await writeFiles(folder, {
    'Takeout/archive_browser.html': '<html></html>',
    'Takeout/My Activity/Search/MyActivity.html': createPage({
      text: 'Searched<br>Oct 2, 2026, 9:20:00 AM PDT<br>x',
    }),
    'Takeout/My Activity/Gemini Apps/MyActivity.html': PAGE,
    'Takeout/My Activity/Gemini Apps/pike.png': 'a pike',
    'Takeout/My Activity/Gemini Apps/sea chart.png': 'a chart',
    'Takeout/My Activity/Gemini Apps/other.png': 'not shown',
  });
  const leftOut = { files: { count: 1, example: 'log.pdf' } };
  // Chat a1 gives three messages, b2 two and the Canvas one, which makes 6 in 3 conversations. The
  // card about a preferred draft has neither prompt nor answer and is not among the 4 activities.
  const counts = { activities: 4, conversations: 3, errors: [], leftOut };
  // The blanks around the path check that the route trims it.
  expect(await api.post('/import-gemini-directory', { directoryPath: ` ${folder} ` })).toEqual({
    status: 200,
    body: { success: true, imported: 6, skippedDuplicates: 0, imagesCopied: 2, ...counts },
  });

  const files = await readImported('Gemini');
  // 8:35:03 AM PDT is 15:35:03 in UTC. The lines about attachments are gone from the question, the
  // list in it stays, and each row of the table becomes one line.
  expect(summarize(files['how_far_is_it.jsonl'])).toEqual([
    '2026-10-02T15:35:03.000Z speaker:user conversation:gemini_html_0 How far is it?\nAnswer in\n- km',
    '2026-10-02T15:35:03.000Z speaker:assistant conversation:gemini_html_0 Four miles.\n\nWind | h\nnone | 1',
    '2026-10-02T15:41:30.000Z speaker:user conversation:gemini_html_0 And in km?',
  ]);
  const pike = { imageRefs: [{ filename: 'pike.png' }] };
  // The Canvas card has an answer but no prompt to take a title from, so its chat gets the general
  // title and file name. The link sea%20chart.png must be decoded to match the file on the disk.
  expect(files).toMatchObject({
    'draw_a_pike_side_view.jsonl': [
      { content: 'Draw a pike <side view>' },
      { content: 'A pike.', data: pike },
    ],
    'gemini_conversation.jsonl': [
      {
        type: 'gemini_conversation',
        content: 'Week 1',
        tags: [
          'speaker:assistant',
          'source:gemini',
          'model:gemini',
          'conversation:gemini_html_2',
          'title:Gemini Conversation',
        ],
      },
    ],
    'how_far_is_it.jsonl': [{ data: { imageRefs: [{ filename: 'sea chart.png' }] } }, {}, {}],
  });
  expect(await readdir(join(profileRoot, 'imported-media', 'gemini'))).toEqual(['pike.png', 'sea chart.png']);

  // The JSON has milliseconds (15:35:03.286) where the page has whole seconds, and b2 has a second
  // draft there. All 6 messages must still count as known, and the extra draft must not add a
  // seventh.
  const again = await upload('/import-gemini-files', { activityFile: ['MyActivity.json', ENTRIES] });
  expect(again.body).toEqual({ success: true, imported: 0, skippedDuplicates: 6, ...counts });
});

test('a German page arrives from its ZIP', async () => {
  const { upload, readImported, registry } = await openImportProfile(createGeminiImportRoutes);
  const page = createPage(
    { chat: 'a1', text: 'Eingegebener Prompt: Und in km?<br>02.10.2026, 17:41:30 MESZ<br>' },
    {
      chat: 'a1',
      text: 'Eingegebener Prompt: Wie weit?<br>1 Datei angehängt.<br>-  <a href="Karte.png">Karte.png</a><br>02.10.2026, 17:35:03 MESZ<br><p>Vier Meilen.</p>',
    },
  );
  const folder = 'Takeout/Meine Aktivitäten/Gemini-Apps';
  // Both the folder and the page have German names, so the page cannot be found by the English
  // ones.
  const zip = await packZip({ [`${folder}/MeineAktivitäten.html`]: page, [`${folder}/Karte.png`]: 'x' });
  const { body } = await upload('/import-gemini-files', { activityFile: ['takeout-1-001.zip', zip] });
  expect(body).toMatchObject({ imported: 3, conversations: 1, errors: [] });
  // MESZ is two hours ahead of UTC, so 17:35:03 becomes 15:35:03. The line that counts the
  // attached files must not end up in the prompt.
  expect(summarize((await readImported('Gemini'))['wie_weit.jsonl'])).toEqual([
    '2026-10-02T15:35:03.000Z speaker:user conversation:gemini_html_0 Wie weit?',
    '2026-10-02T15:35:03.000Z speaker:assistant conversation:gemini_html_0 Vier Meilen.',
    '2026-10-02T15:41:30.000Z speaker:user conversation:gemini_html_0 Und in km?',
  ]);
  // The job records the number of copied pictures, which the answer to an upload leaves out.
  expect(registry.listJobs()).toMatchObject([
    { type: 'import-gemini', result: { imported: 3, imagesCopied: 1 } },
  ]);
});

// Each row pairs a time as some language writes it with the same moment in UTC. Midnight is the
// trap in two of them: 12:04:05 AM PST is 08:04:05 UTC, and 12:35:03 AM at GMT+9 falls on the day
// before. The last two rows expect no time: one has the zone XYZ, the other a French month written
// in full.
test.each([
  ['Jan 5, 2025, 12:04:05\u202fAM PST', '2025-01-05T08:04:05.000Z'],
  ['Oct 2, 2026, 12:35:03 GMT-03:00', '2026-10-02T15:35:03.000Z'],
  ['30 Sept 2026, 16:35:03 BST', '2026-09-30T15:35:03.000Z'],
  ['02.01.2026, 17:35:03 MEZ', '2026-01-02T16:35:03.000Z'],
  ['2026/10/03 00:35:03 JST', '2026-10-02T15:35:03.000Z'],
  ['2 de out. de 2026, 12:35:03 BRT', '2026-10-02T15:35:03.000Z'],
  ['2 févr. 2026 à 17:35:03 UTC+1', '2026-02-02T16:35:03.000Z'],
  ['2 ene 2026, 17:35:03 CET', '2026-01-02T16:35:03.000Z'],
  ['2 окт. 2026 г., 18:35:03 MSK', '2026-10-02T15:35:03.000Z'],
  ['2026. 10. 3. 오전 12시 35분 3초 GMT+9', '2026-10-02T15:35:03.000Z'],
  ['Oct 2, 2026, 12:35:03 XYZ', undefined],
  ['2 octobre 2026 à 12:35:03 CEST', undefined],
])('the time "%s" is read or reported', async (time, timestamp) => {
  const { upload, readImported } = await openImportProfile(createGeminiImportRoutes);
  // Prompts may tell times, too.
  const page = createPage({
    text: `Prompted Call at Oct 9, 2026, 8:35:03 AM PDT or not<br>${time}<br><p>No</p>`,
  });
  const { body } = await upload('/import-gemini-files', { activityFile: ['MyActivity.html', page] });
  // A card whose time cannot be read is left out as a whole and reported by its index, counted
  // from 0.
  expect(body).toMatchObject(
    timestamp ? { imported: 2, errors: [] } : { imported: 0, errors: [expect.stringMatching(/^Entry 0: /)] },
  );
  // The prompt and its answer come from one card and share its time.
  if (timestamp)
    expect(Object.values(await readImported('Gemini'))[0]).toMatchObject([{ timestamp }, { timestamp }]);
});

test('cards without a chat belong together by their times, and are known again without the oldest', async () => {
  const { upload, readImported } = await openImportProfile(createGeminiImportRoutes);
  const card = (text: string, time: string) => ({ text: `${text}<br>Oct 2, 2026, ${time} GMT<br>` });
  // The gaps decide the grouping. From 12:00:00 to 16:00:00 is exactly four hours and stays one
  // chat; 20:00:01 is one second beyond that and starts another. With the prompt of 01:00:00 this
  // makes 3 conversations.
  const cards = [
    card('Prompted Tea?', '20:00:01'),
    card('Prompted &amp;lt; &#39;&#128512;&#x27;', '16:00:00'),
    card('Prompted Good morning Gemini!! hi gemini, what is a haiku', '12:00:00'),
    card('Prompted Oldest', '01:00:00'),
  ];
  const send = (...sent: typeof cards) =>
    upload('/import-gemini-files', { activityFile: ['MyActivity.html', createPage(...sent)] });
  expect((await send(...cards)).body).toMatchObject({ imported: 4, conversations: 3 });

  // This page has lost the oldest card and gained one at 23:59:59, so numbering the chats by
  // position would now give the haiku chat 0 instead of 1. Its messages must be recognised all the
  // same.
  const newest = card('Prompted Newest', '23:59:59');
  expect((await send(newest, ...cards.slice(0, 3))).body).toMatchObject({
    imported: 1,
    skippedDuplicates: 3,
  });
  const files = await readImported('Gemini');
  const chats = Object.entries(files).map(([name, messages]) => [
    name,
    ...messages.map(({ content }) => content),
  ]);
  // The newest prompt comes less than four hours after "Tea?" and joins that chat. The greeting is
  // dropped from the file name but kept in the message, and &amp;lt; is decoded just once, to
  // &lt;.
  expect(chats).toEqual([
    ['oldest.jsonl', 'Oldest'],
    ['tea.jsonl', 'Tea?', 'Newest'],
    ['what_is_a_haiku.jsonl', 'Good morning Gemini!! hi gemini, what is a haiku', "&lt; '😀&#x27;"],
  ]);
  // The stored chat keeps the number of its first import.
  expect(files['what_is_a_haiku.jsonl']?.[1]?.tags).toContain('conversation:gemini_html_1');
});

test.each(['now', 'by an earlier version'])('a chat that was deleted whole %s stays away', async (when) => {
  const { upload, memoryPath } = await openImportProfile(createGeminiImportRoutes);
  // Three chats an hour apart, each with a prompt and an answer, give 6 messages.
  const page = createPage(
    ...['Clay', 'Glaze', 'Kiln'].map((chat, hour) => ({
      chat,
      text: `Prompted ${chat}?<br>Oct 2, 2026, ${hour + 10}:00:00 GMT<br><p>${chat}!</p>`,
    })),
  );
  const send = () => upload('/import-gemini-files', { activityFile: ['MyActivity.html', page] });
  await send();
  const memory = new MemoryManager({ baseMemoryPath: memoryPath, skipMigrations: true });
  // Everything but the Clay chat is deleted, which is four messages in two whole chats.
  const deleted = (await memory.getMemories()).filter(({ content }) => !content.startsWith('Clay'));
  await memory.forgetEntries(deleted.map(({ id }) => id));
  if (when !== 'now') {
    // A mark consists of the id, the time in seconds and a SHA-1 digest over the conversation id
    // without its prefix, a line break and the content in lower case. A change to any part of this
    // form would make marks that are already stored match nothing.
    const marks = deleted.map(({ id, content, timestamp = '', tags = [] }) => ({
      id,
      digest: createHash('sha1')
        .update(`${tags[3]!.replace('conversation:', '')}\n${content.toLowerCase()}`)
        .digest('base64'),
      second: Date.parse(timestamp) / 1000,
    }));
    await writeFile(join(memoryPath, 'deleted-imports.json'), JSON.stringify(marks));
  }
  // The 6 skipped messages are the two still stored and the four deleted ones.
  expect((await send()).body).toMatchObject({ imported: 0, skippedDuplicates: 6 });
});

test('an upload without activities, or with an unknown ending, is told so', async () => {
  const { api, upload, profileRoot } = await openImportProfile(createGeminiImportRoutes);
  const send = (name: string) => upload('/import-gemini-files', { activityFile: [name, '<p>Hello</p>'] });
  // A page without cards is no refusal: the import runs, answers 200 and puts the reason in the
  // list of errors.
  expect(await send('page.html')).toMatchObject({
    status: 200,
    body: { imported: 0, activities: 0, errors: ['No Gemini entries found in HTML'] },
  });
  expect(await send('page.pdf')).toMatchObject({ status: 400 });
  // An empty path, a folder without an activity page and a folder that does not exist are all
  // refused alike.
  for (const directoryPath of ['', profileRoot, join(profileRoot, 'missing')]) {
    expect(await api.post('/import-gemini-directory', { directoryPath })).toMatchObject({ status: 400 });
  }
});
