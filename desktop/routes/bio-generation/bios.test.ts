/*
 * Tests the bio routes against a server with a real profile folder and a fake model provider, from
 * creating a bio to exporting it. Tests create the bios they need through the API and read back
 * records, files on disk or the last prompt that the provider received. The folder is shared by
 * all of them, so lists may contain bios of earlier tests.
 */
import { copyFile, mkdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { fromBufferPromise } from 'yauzl';
import type { BioRecord } from '#shared/profile/bios.js';
import { hashText } from '#shared/texts/hash-text.js';
import { startTestServer } from '../../server/test-server.js';
import { startFakeProvider } from '../../testing/fake-provider.js';
import { writeIndexAtomic } from '../../utils/knowledge/keystones/keystone-index.js';

const provider = await startFakeProvider();
afterAll(() => provider.stop());
beforeEach(() => provider.reset());
Object.assign(process.env, provider.env);
// The store tells of every record that it writes.
vi.spyOn(console, 'error').mockImplementation(() => {});
vi.spyOn(console, 'warn').mockImplementation(() => {});

const api = await startTestServer({
  settings: { anthropicApiKey: 'a', preferredModel: 'claude-sonnet-4-6' },
});
const biosDir = join(api.profileDir, 'profile', 'bios');

/**
 * The changes go through the patch route, so they pass the same checks as those of a user.
 */
const create = async (changes: object = {}): Promise<BioRecord> => {
  const { body } = await api.post('/bio', {});
  return (await api.patch(`/bio/${body.id}`, changes)).body;
};
const read = async (id: string): Promise<BioRecord> => (await api.get(`/bio/${id}`)).body;
/**
 * JSON writes line breaks as a backslash and an n. They are turned back, so that a test can look
 * for text that runs over several lines.
 */
const lastPrompt = () => JSON.stringify(provider.requests.at(-1)?.body).replaceAll('\\n', '\n');

/**
 * With these four off, a generation finds nothing to draw on, whatever other tests have put into
 * the profile.
 */
const NO_SOURCES = { wayfold: false, lumoraIdentity: false, keystones: false, timeline: false };

test('a bio is created, changed within its limits, listed, deleted and brought back', async () => {
  // 'haiku' is no known preset, so the default takes its place, and the title is cut from 250 to
  // 200 characters.
  const created = await api.post('/bio', { preset: 'haiku', title: 'x'.repeat(250) });
  expect(created).toMatchObject({
    status: 201,
    body: { title: 'x'.repeat(200), preset: 'about-page', perspective: 'first-person', draft: '' },
  });
  const { id } = created.body;
  const { body: other } = await api.post('/bio');
  const { body: changed } = await api.patch(`/bio/${id}`, {
    id: 'bio_other',
    preset: 'essay',
    perspective: 'third-person',
    sources: { projects: true },
    refinementHistory: [1],
  });
  // The whole record is compared, which shows that the id, the unknown preset and the history in
  // the request left no trace.
  expect(changed).toEqual({
    ...created.body,
    perspective: 'third-person',
    sources: { ...created.body.sources, projects: true },
    updatedAt: expect.any(String),
  });
  const ids = async () => (await api.get('/bio/list')).body.bios.map((bio: BioRecord) => bio.id);
  // As sync services do when two computers have changed it.
  await copyFile(join(biosDir, `${id}.json`), join(biosDir, `${id} (conflicted copy).json`));
  // The copy holds the same id under another file name and must not be listed twice. The first bio
  // leads although it is older, since it was changed after the other was created.
  expect(await ids()).toEqual([id, other.id]);
  expect(await api.delete(`/bio/${id}`)).toEqual({ status: 200, body: { success: true } });
  expect(await api.delete(`/bio/${id}`)).toEqual({ status: 404, body: { error: 'Bio not found' } });
  expect(await ids()).toEqual([other.id]);
  // Even the time of the last change is the same as before the deletion.
  expect(await api.put(`/bio/${id}`, changed)).toEqual({ status: 200, body: changed });
  expect(await api.put(`/bio/${id}`, {})).toMatchObject({ status: 409 });
  expect(await read(id)).toEqual(changed);
});

// The rows show the rules for a length: numbers in text are read, 5 is raised to 10, 4000 is
// lowered to 2000, 12.5 is rounded up, and what is negative, empty or no number becomes null.
test.each([
  ['450', 450],
  [5, 10],
  [4000, 2000],
  [12.5, 13],
  [-3, null],
  ['abc', null],
  ['', null],
])('a length of %j words becomes %j', async (targetWords, kept) => {
  const { id } = await create({ targetWords: 99 });
  // A change that does not mention the length leaves it alone.
  expect((await api.patch(`/bio/${id}`, { title: 'Same' })).body.targetWords).toBe(99);
  expect((await api.patch(`/bio/${id}`, { targetWords })).body.targetWords).toBe(kept);
});

test('a bio of an older version works, keeps what only it knows, and a damaged one harms no other', async () => {
  await mkdir(biosDir, { recursive: true });
  // Lacks most fields and has one that the program does not know.
  await writeFile(join(biosDir, 'bio_old.json'), '{"id":"bio_old","draft":"Old.","colour":"red"}');
  await writeFile(join(biosDir, 'bio_bad.json'), '{"id":"bio_b');
  expect((await api.get('/bio/list')).body.bios.at(-1)).toMatchObject({ id: 'bio_old', targetWords: null });
  expect(await api.patch('/bio/bio_bad', { draft: 'New.' })).toMatchObject({ status: 404 });
  provider.reply('Newer.');
  await api.post('/bio/refine', { id: 'bio_old', instruction: 'Newer' });
  // The file itself is read, to show that the unknown field has survived being saved.
  expect(JSON.parse(await readFile(join(biosDir, 'bio_old.json'), 'utf8'))).toMatchObject({
    draft: 'Newer.',
    colour: 'red',
    refinementHistory: [{ before: 'Old.' }],
  });
  // A damaged bio cannot be changed, as the 404 above shows, but the user can still get rid of it.
  expect(await api.delete('/bio/bio_bad')).toMatchObject({ status: 200 });
});

test('a draft is written from what the user lets it draw on', async () => {
  const keystone = (content: string, fields = {}) => ({ id: content, content, ...fields });
  // 'Sails at dawn' is wanted, and the three after it each have one trait that keeps them out. The
  // loop makes 'Fact 2' to 'Fact 41'. With 40 places, the first keystone and the facts up to 40
  // fit, so 'Fact 41' is the one left over.
  await writeIndexAtomic(join(api.profileDir, 'memories'), {
    approved: [
      keystone('Sails at dawn', { category: 'identity' }),
      keystone('Worked at Orwell', { status: 'superseded' }),
      keystone('Takes pills', { sensitivity: 'high' }),
      keystone('Secret of a project', { projectId: 'p1' }),
      ...Array.from({ length: 40 }, (_, index) => keystone(`Fact ${index + 2}`)),
    ],
  } as never);
  await writeFile(
    join(api.profileDir, 'lumora-identity-brief.json'),
    '{"brief":" Dry humour. ","madeFrom":[]}',
  );
  for (const [content, eventDate] of [
    ['Born', '1980'],
    ['Founded Tidewise', '2021'],
  ]) {
    await api.post('/timeline/events', { content, eventDate, eventPrecision: 'year' });
  }
  await api.post('/projects/create', { projectName: 'Harbour map' });
  // What is private has 'Pills' in its name, as does the sensitive keystone, so one pattern at the
  // end finds a leak from any of these sources.
  const { body: project } = await api.post('/projects/create', { projectName: 'Pills app' });
  expect((await api.patch(`/projects/${project.id}`, { isPrivate: true })).status).toBe(200);
  await api.post('/notebook/domains', { profileId: 'tester', domainName: 'Knots' });
  const { body: folder } = await api.post('/notebook/domains', {
    profileId: 'tester',
    domainName: 'Pills diary',
  });
  const privacy = { profileId: 'tester', isPrivate: true };
  expect((await api.put(`/notebook/domains/${folder.id}/privacy`, privacy)).status).toBe(200);

  const { id } = await create({
    preset: 'byline',
    directive: ' No dates ',
    sources: { projects: true, notebook: true },
  });
  // The fence, the opening sentence and the label are wrappings that a model may add. Only 'I
  // sail.' may be left as the draft.
  provider.reply("```markdown\nHere's the bio:\n\nBio:\nI sail.\n```");
  const { status, body } = await api.post('/bio/generate', { id });
  expect({ status, body }).toMatchObject({
    status: 200,
    body: { bio: { id, draft: 'I sail.', refinementHistory: [] } },
  });
  expect(body.sourcesUsed).toEqual(['lumoraIdentity', 'keystones', 'timeline', 'projects', 'notebook']);
  // Kept now, because the next generation makes a newer request the last one.
  const prompt = lastPrompt();
  provider.reply('I row.');
  expect((await api.post('/bio/generate', { id })).body.bio).toMatchObject({
    draft: 'I row.',
    refinementHistory: [{ before: 'I sail.' }],
  });
  // Several parts run over line breaks, so they also check what stands next to what: 2021 comes
  // before 1980, although 'Born' was saved first.
  for (const part of [
    'Your name is Lumora.',
    'Target length: ~30 words.',
    'emphasize / avoid):\nNo dates\n',
    'across AI partners)\n\nDry humour.\n\n---\n\n## Keystones',
    '- [identity] Sails at dawn\n- [note] Fact 2\n',
    '- [2021] Founded Tidewise\n- [1980] Born\n',
    '- Harbour map',
    '- Knots\n---\nWrite the bio now.',
  ]) {
    expect(prompt).toContain(part);
  }
  // What the model could look up by itself may be private.
  expect(provider.requests.at(-1)?.body).not.toHaveProperty('tools');
  expect(prompt).toContain('Fact 40');
  expect(prompt).not.toMatch(/Fact 41|Orwell|pills|Secret of a project/i);
});

test('a refinement can be undone, and what the user changes meanwhile stays', async () => {
  const { id } = await create({ draft: ' I sail.\n', sources: NO_SOURCES });
  const answer = provider.hold('I sail far.');
  const refining = api.post('/bio/refine', { id, instruction: ' Further ' });
  // The refinement must have asked the model before the title changes, or the two would not
  // overlap.
  await expect.poll(() => provider.requests.length).toBe(1);
  await api.patch(`/bio/${id}`, { title: 'Sailor' });
  answer();
  const { body } = await refining;
  // Both the instruction and the old draft are trimmed before they go into the history.
  expect(body.historyEntry).toMatchObject({
    instruction: 'Further',
    before: 'I sail.',
    after: 'I sail far.',
  });
  expect(await read(id)).toEqual(body.bio);
  expect(body.bio).toMatchObject({
    title: 'Sailor',
    draft: 'I sail far.',
    refinementHistory: [body.historyEntry],
  });

  provider.reply('I row.');
  await api.post('/bio/generate', { id });
  // A generation adds to the same history, after the refinement.
  expect((await read(id)).refinementHistory).toMatchObject([{}, { before: 'I sail far.' }]);
});

test('no draft that somebody has written is gone for good', async () => {
  const { id } = await create({ draft: 'Mine.', sources: NO_SOURCES });
  const save = (draft: string, draftBase?: string) => api.patch(`/bio/${id}`, { draft, draftBase });
  // The base is the hash of the draft that was edited. Going on from the present draft replaces
  // nothing foreign, so it leaves no entry. Further down the base is the plain text, which works
  // too.
  expect((await save('Mine, and more.', await hashText('Mine.'))).body.refinementHistory).toEqual([]);
  // Another window knows only the first draft.
  expect(await save('Theirs.', 'Mine.')).toMatchObject({ status: 409 });
  provider.reply('Generated.');
  await api.post('/bio/generate', { id });
  // As of an older program, which goes back to a draft of the history.
  await save('Generated, then edited.', 'Generated.');
  await save('Mine, and more.');
  await save('Generated.');
  const { draft, refinementHistory } = await read(id);
  expect(draft).toBe('Generated.');
  // The save without a base that replaced 'Generated, then edited.' made the second entry. Going
  // back to 'Generated.' adds no third, since the draft that it replaces, 'Mine, and more.', is in
  // the history already.
  expect(refinementHistory).toMatchObject([
    { instruction: 'Generate', before: 'Mine, and more.', after: 'Generated.' },
    { instruction: 'Another draft', before: 'Generated, then edited.', after: 'Mine, and more.' },
  ]);
});

// The answers are functions because the provider is reset before each test, and a reply queued
// while the table is built would be lost.
test.each<[string, () => void, RegExp]>([
  ['writes nothing', () => provider.reply('Bio:\n'), /^The LLM returned no text/],
  ['refuses', () => provider.reply('I cannot do that.'), /did not write the text/],
  ['fails', () => provider.fail(401), /Invalid API key/],
  ['breaks off', () => provider.reply('I sa', { outOfTokens: true }), /the end of the text is missing/],
])('the draft stays when the model %s', async (_case, answer, error) => {
  const { id } = await create({ draft: 'Mine.', sources: NO_SOURCES });
  answer();
  const reply = await api.post('/bio/generate', { id });
  expect(reply).toEqual({ status: 502, body: { error: expect.stringMatching(error) } });
  expect(lastPrompt()).toContain('(no context surfaced)');
  expect((await read(id)).draft).toBe('Mine.');
});

test('requests that cannot be met are refused without asking a model', async () => {
  const { id } = await create({ draft: ' ' });
  // The bio's draft is a single blank, which is why even a good instruction is refused. The second
  // id is 80 characters long, and the third would lead out of the folder once it is decoded.
  const refusals = [
    [await api.get('/bio/notabio'), 400, 'Invalid bio id'],
    [await api.get(`/bio/bio_${'a'.repeat(76)}`), 400, 'Invalid bio id'],
    [await api.get('/bio/bio_..%2F..%2Fprofile'), 400, 'Invalid bio id'],
    [await api.post('/bio/generate', { id: '../x' }), 400, 'Valid bio id required'],
    [await api.post('/bio/generate', { id: 'bio_gone' }), 404, 'Bio not found'],
    [await api.post('/bio/refine', { id, instruction: ' ' }), 400, 'Instruction text required'],
    [await api.post('/bio/refine', { id, instruction: 'x' }), 400, 'No draft to refine — generate one first'],
  ] as const;
  for (const [answer, status, error] of refusals) expect(answer).toEqual({ status, body: { error } });
  expect(provider.requests).toEqual([]);
});

test('a bio is exported as Markdown and as a Word document', async () => {
  // Holds the hard cases: emphasis inside emphasis, underscores within a word, a lone asterisk, a
  // link to a local file, three kinds of list marks and a line that goes on without a mark.
  const draft = `## Anna
The sailor

## Work

Writes **_boldly_** and *plainly* at [her site](https://a.org) as anna_of_hull, 5 * 3 times
a [day](file:///etc/passwd).

- a
+ b
1. c

- d
e`;
  const { id } = await create({ title: 'Café & Co.', draft });
  const markdown = await api.request(`/bio/${id}/export.md`);
  expect(await markdown.text()).toBe(draft);
  // The first name is the plain ASCII form for old clients, the second the full one in UTF-8,
  // where é is %C3%A9.
  expect(markdown.headers.get('content-disposition')).toBe(
    `attachment; filename="cafe-co.md"; filename*=UTF-8''caf%C3%A9-co.md`,
  );
  const word = await api.request(`/bio/${id}/export.docx`);
  // Without this option the archive would close itself after the last entry; here it is closed by
  // hand below.
  const archive = await fromBufferPromise(Buffer.from(await word.arrayBuffer()), { autoClose: false });
  let xml = '';
  for await (const entry of archive.eachEntry()) {
    if (entry.fileName === 'word/document.xml') xml = await text(await archive.openReadStreamPromise(entry));
  }
  archive.close();
  // What follows the last closing tag is no paragraph and is dropped.
  const paragraphs = xml.split('</w:p>').slice(0, -1);
  // Writes a paragraph as its style, a '>' and its runs joined by '|'. Bold and italics stand
  // before the text, so a run with both reads 'bi:boldly'.
  const shown = paragraphs.map((paragraph) => {
    const style = /<w:pStyle w:val="(\w+)"/.exec(paragraph)?.[1] ?? '';
    const runs = Array.from(paragraph.matchAll(/<w:r>(.*?)<\/w:r>/gs), ([, run]) => {
      const marks = Array.from(run!.matchAll(/<w:(b|i)\/>/g), ([, mark]) => mark).join('');
      return `${marks && `${marks}:`}${/<w:t[^>]*>([^<]*)/.exec(run!)?.[1] ?? ''}`;
    });
    return `${style}>${runs.join('|')}`;
  });
  // Only style, emphasis and text are compared, not link targets or the kind of list. A new line
  // within a paragraph begins a run of its own, as in 'd|e'.
  expect(shown).toEqual([
    'Heading2>Anna',
    '>The sailor',
    'Heading2>Work',
    '>Writes |bi:boldly| and |i:plainly| at |her site| as anna_of_hull, 5 * 3 times|a |day|.',
    'ListParagraph>a',
    'ListParagraph>b',
    'ListParagraph>c',
    'ListParagraph>d|e',
  ]);

  const untitled = await create();
  const empty = await api.request(`/bio/${untitled.id}/export.docx`);
  // The name is plain ASCII, so the header needs no second form of it.
  expect(empty.headers.get('content-disposition')).toBe('attachment; filename="untitled-bio.docx"');
});
