import { mkdir, readdir, readFile, rename, symlink, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { buildZip } from '#base/archives/build-test-zip.js';
import { fileQueue } from '#base/files/work-queue.js';
import { buildTestPdf } from '../../../imports/documents/build-test-pdf.js';
import { openTools } from '../test-tools.js';

test('a model writes a file, finds it, changes it and reads it back', async () => {
  const { call, workspace } = await openTools();
  const filePath = 'notes/tides.md';
  const written = await call('write_file_content', { filePath, content: 'High: 12\nLow: 18\nHigh: 24\n' });
  expect(written).toEqual({ success: true, filePath, size: 26 });
  expect(await call('fs-list', { recursive: true })).toMatchObject({
    base: 'atlas',
    items: [
      { name: 'notes', type: 'directory' },
      { name: filePath, type: 'file', size: 26 },
    ],
    count: 2,
  });
  expect(await call('search_files', { query: 'HIGH' })).toMatchObject({
    results: [{ path: filePath, line: 1, text: 'High: 12' }, { line: 3 }],
  });

  expect(await call('find_and_replace', { filePath, find: 'High', replace: 'Flood' })).toMatchObject({
    replacements: 2,
  });
  await call('edit_file_section', { filePath, startLine: 2, endLine: 2, newContent: 'Ebb: 18\n' });
  await call('insert_lines', { filePath, lineNumber: 4, content: 'Ebb: 30' });
  expect((await call('read_file_content', { filePath })).content).toBe(
    'Flood: 12\nEbb: 18\nFlood: 24\nEbb: 30\n',
  );
  await call('edit_file_section', { filePath, startLine: 2, endLine: 3, newContent: '' });
  expect((await call('read_file_content', { filePath })).content).toBe('Flood: 12\nEbb: 30\n');

  await call('copy_file', { sourcePath: filePath, destinationPath: 'old/tides.md' });
  await call('move_file', { sourcePath: 'old', destinationPath: 'older' });
  await call('delete_file', { filePath });
  await call('create_directory', { path: 'empty' });
  expect((await readdir(workspace, { recursive: true })).sort()).toEqual([
    'empty',
    'notes',
    'older',
    join('older', 'tides.md'),
  ]);
});

test('a model replaces a text, which has earlier versions, but no picture without a yes', async () => {
  const { call, userConsent, profileDir, workspace } = await openTools({ 'projects/atlas/plan.md': 'Sail' });
  vi.stubEnv('KESTRELBAY_USER_DATA_DIR', profileDir);
  const picture = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0, 1, 2, 3]);
  await writeFile(join(workspace, 'boat.png'), picture);
  userConsent.outcome = 'declined';
  const write = (filePath: string) => call('write_file_content', { filePath, content: 'Row' });
  expect(await write('plan.md')).toMatchObject({ success: true });
  expect(await write('boat.png')).toEqual({ error: expect.stringContaining('said no') });
  expect(userConsent.asked).toMatchObject([{ title: 'Replace “boat.png”?' }]);
  expect(await readFile(join(workspace, 'boat.png'))).toEqual(picture);
  vi.unstubAllEnvs();
});

test('a model asks before it writes what programs obey, also by a link, but not for ordinary files', async () => {
  const { call, userConsent, profileDir, workspace } = await openTools({
    'projects/atlas/AGENTS.md': 'Read @docs/style.md, and look into package.json',
    'projects/atlas/docs/style.md': 'See [names](names.md) and [far away](../../../names.md)',
  });
  vi.stubEnv('KESTRELBAY_USER_DATA_DIR', profileDir);
  userConsent.outcome = 'declined';
  await mkdir(join(workspace, '.git'), { recursive: true });
  await symlink(join(workspace, '.git'), join(workspace, 'history'), 'junction');
  const steering = [
    '.git/config',
    'history/config',
    'GIT~1/config',
    'docs/claude.md',
    '.github/copilot-instructions.md',
    'docs/style.md',
    'docs/names.md',
  ];
  const ordinary = [
    './src/index.ts',
    'src/agent.py',
    'src/rules.ts',
    'PLAN.md',
    'docs/plan.md',
    'Makefile',
    'package.json',
    'README.md',
    '.gitignore',
  ];
  for (const filePath of [...steering, ...ordinary])
    await call('write_file_content', { filePath, content: 'x' });
  expect(userConsent.asked.map(({ title }) => title)).toEqual(
    steering.map((path) => `Let the model write “${path}”?`),
  );
  vi.unstubAllEnvs();
});

test('changes that start together all count', async () => {
  const { call } = await openTools({ 'projects/atlas/list.txt': '' });
  const lines = Array.from({ length: 8 }, (_, number) => `item ${number}`);
  const insert = (content: string) => call('insert_lines', { filePath: 'list.txt', lineNumber: 1, content });
  await Promise.all(lines.map(insert));
  const { content } = await call('fs-read', { path: 'list.txt' });
  expect(content.trim().split('\n').sort()).toEqual(lines);
});

test('of two files that are moved to one place at once, both remain', async () => {
  const { call, workspace } = await openTools({ 'projects/atlas/a.txt': 'a', 'projects/atlas/b.txt': 'b' });
  const answers = await Promise.all(
    ['a.txt', 'b.txt'].map((sourcePath) => call('move_file', { sourcePath, destinationPath: 'c/d.txt' })),
  );
  expect(answers.filter(({ error }) => error === 'c/d.txt exists already')).toHaveLength(1);
  expect(await readdir(workspace)).toHaveLength(2);
});

test('no path leads out of the project, and nothing is lost on the way', async () => {
  const { call, profileDir, workspace } = await openTools({
    'projects/atlas/a.txt': 'a',
    'projects/atlas/b.txt': 'b',
    'secret.txt': 'secret',
  });
  await symlink(profileDir, join(workspace, 'way-out'));
  const outside = ['../../secret.txt', join(profileDir, 'secret.txt'), 'way-out/secret.txt'];
  // Models that lose their way repeat a sign without end; nobody else must wait for that.
  for (const filePath of [...outside, `${'/'.repeat(200_000)}x`]) {
    for (const [name, args] of Object.entries({
      read_file_content: { filePath },
      write_file_content: { filePath, content: 'changed' },
      find_and_replace: { filePath, find: 's', replace: '' },
      delete_file: { filePath },
      copy_file: { sourcePath: filePath, destinationPath: 'copy.txt' },
      move_file: { sourcePath: 'a.txt', destinationPath: filePath },
    })) {
      expect(await call(name, args)).toEqual({ error: expect.any(String) });
    }
  }
  expect(await readFile(join(profileDir, 'secret.txt'), 'utf8')).toBe('secret');
  expect((await call('search_files', { query: 'secret' })).results).toEqual([]);
  expect(await call('move_file', { sourcePath: 'a.txt', destinationPath: 'b.txt' })).toEqual({
    error: 'b.txt exists already',
  });
});

test.each([
  ['write_file_content', { content: 'changed' }],
  ['find_and_replace', { find: 's', replace: '' }],
])('%s follows no link that comes into the way while it waits', async (name, args) => {
  const { call, profileDir, workspace } = await openTools({
    'projects/atlas/notes/a.txt': 'sea',
    'private/a.txt': 'secret',
  });
  const notes = join(workspace, 'notes');
  let change: Promise<unknown> | undefined;
  await fileQueue.run(join(notes, 'a.txt'), async () => {
    change = call(name, { filePath: 'notes/a.txt', ...args });
    await new Promise((resolve) => setTimeout(resolve, 100));
    await rename(notes, `${notes}-old`);
    await symlink(join(profileDir, 'private'), notes);
  });
  expect(await change).toEqual({ error: expect.any(String) });
  expect(await readFile(join(profileDir, 'private', 'a.txt'), 'utf8')).toBe('secret');
});

test.each([
  ['fs-list', {}, {}, 'No project in context for fs-list'],
  ['fs-read', { path: 'a', projectId: 'none' }, {}, 'Project none not found'],
  ['fs-read', { path: 'a', projectId: 'My Atlas' }, {}, 'Project My Atlas not found'],
  ['fs-read', { path: 'none.txt' }, undefined, 'File not found: none.txt'],
  ['fs-read', { path: 'picture.png' }, undefined, 'This is not a text file'],
  ['fs-list', { path: 'none' }, undefined, /^ENOENT: no such file or directory, scandir '\/atlas\/none'$/],
  ['find_and_replace', { filePath: 'a.json', find: 'x', replace: '' }, undefined, /^The text was not found/],
  [
    'edit_file_section',
    { filePath: 'a.json', startLine: 2, endLine: 9, newContent: '' },
    undefined,
    /between 1 and 1$/,
  ],
  ['write_file_content', { filePath: 'b.txt' }, undefined, 'content is required and must be text'],
  ['delete_file', { filePath: '.' }, undefined, /root itself/],
  ['create_directory', { path: 'a.json' }, undefined, 'a.json exists already, and is a file'],
])('%s with %j says what is wrong', async (name, args, context, error) => {
  const { call } = await openTools({ 'projects/atlas/a.json': '{', 'projects/atlas/picture.png': '\0' });
  expect(await call(name, args, context)).toEqual({ error: expect.stringMatching(error) });
});

test('a file from Windows is changed by the words of a model, and stays one from Windows', async () => {
  const { call, workspace } = await openTools({ 'projects/atlas/a.txt': 'one\r\ntwo\r\nthree' });
  await call('find_and_replace', { filePath: './a.txt', find: 'one\ntwo', replace: '1\n2' });
  await call('edit_file_section', { filePath: 'a.txt', startLine: 3, endLine: 3, newContent: '3\n4\n' });
  expect(await readFile(join(workspace, 'a.txt'), 'utf8')).toBe('1\r\n2\r\n3\r\n4');
});

test('long files come in parts that never cut a character', async () => {
  const { call } = await openTools({ 'projects/atlas/long.txt': 'ää€' });
  expect(await call('fs-read', { path: 'long.txt', maxBytes: 6 })).toMatchObject({
    content: 'ää',
    bytes: 4,
    size: 7,
    truncated: true,
  });
  expect(await call('fs-read-chunk', { path: 'long.txt', offset: 4 })).toMatchObject({
    content: '€',
    nextOffset: null,
  });
});

test('a file in an older encoding is read to its end, and never damaged by an edit', async () => {
  const { call, workspace } = await openTools({ 'projects/atlas/a.txt': '' });
  const text = 'Grüße aus Köln, schöne Tage für 5 €';
  const file = Buffer.from(text.replace('€', '\x80'), 'latin1');
  await writeFile(join(workspace, 'old.txt'), file);
  const { content, nextOffset } = await call('fs-read-chunk', { path: 'old.txt', offset: 0, maxBytes: 14 });
  expect(content + (await call('fs-read-chunk', { path: 'old.txt', offset: nextOffset })).content).toBe(text);
  expect((await call('search_files', { query: 'KÖLN' })).results).toMatchObject([{ line: 1, text }]);
  expect(await call('find_and_replace', { filePath: 'old.txt', find: 'aus', replace: 'von' })).toEqual({
    error: expect.stringContaining('not in UTF-8'),
  });
  expect(await readFile(join(workspace, 'old.txt'))).toEqual(file);
});

test('files of any length are searched, and never given out whole', async () => {
  const rows = Array.from({ length: 200_000 }, (_, number) => `${number},Hull harbour at noon`);
  const { call } = await openTools({
    'projects/atlas/tides.csv': `id,port\n${rows.join('\n')}\n`,
    'projects/atlas/tides.json': JSON.stringify({ rows, last: 'Bergen' }),
  });
  const { results } = await call('search_files', { query: '199999,hull' });
  expect(results).toMatchObject([
    { path: 'tides.csv', line: 200_001, text: '199999,Hull harbour at noon' },
    { path: 'tides.json', line: 1, text: expect.stringContaining('199999,Hull') },
  ]);
  const { offset } = results[0];
  expect(await call('fs-read-chunk', { path: 'tides.csv', offset })).toMatchObject({
    content: '199999,Hull harbour at noon\n',
  });
  const table = await call('fs-read_csv', { path: 'tides.csv' });
  expect(table).toMatchObject({ rows: { length: 1000 }, count: 200_000, truncated: true });
  expect(await call('fs-read_json', { path: 'tides.json' })).toMatchObject({ error: expect.any(String) });
});

test('data files are read as data', async () => {
  const { call, workspace } = await openTools({
    'projects/atlas/a.json': '{"port": "Hull"}',
    'projects/atlas/bad.json': '{"port',
    'projects/atlas/a.csv': 'port;note\r\nHull;"a ""b""; c\nd"\r\n\r\nCork;',
    'projects/atlas/excel.csv': 'sep=;\r\nport;depth\r\nHull;"13,4"\r\n',
    'projects/atlas/excel.json': '\uFEFF[1]',
  });
  expect(await call('fs-read_json', { path: 'a.json' })).toMatchObject({ data: { port: 'Hull' }, size: 16 });
  expect(await call('fs-read_json', { path: 'bad.json' })).toEqual({
    error: expect.stringMatching(/^Failed to parse JSON: /),
    raw: '{"port',
  });
  expect(await call('fs-read_csv', { path: 'a.csv' })).toMatchObject({
    headers: ['port', 'note'],
    rows: [
      ['Hull', 'a "b"; c\nd'],
      ['Cork', ''],
    ],
    count: 2,
  });
  expect(await call('fs-read_csv', { path: 'excel.csv' })).toMatchObject({ rows: [['Hull', '13,4']] });
  // As spreadsheets save "Unicode text".
  await writeFile(
    join(workspace, 'unicode.txt'),
    Buffer.from('\uFEFFport\tnote, if any\r\nŁódź\t', 'utf16le'),
  );
  expect(await call('fs-read_csv', { path: 'unicode.txt' })).toMatchObject({
    headers: ['port', 'note, if any'],
    rows: [['Łódź', '']],
    count: 1,
  });
  expect(await call('fs-read_json', { path: 'excel.json' })).toMatchObject({ data: [1] });
  const document = { name: 'word/document.xml', content: '<w:p><w:t>Dear Ann</w:t></w:p>' };
  await mkdir(workspace, { recursive: true });
  await writeFile(join(workspace, 'letter.docx'), buildZip([document]));
  expect((await call('read_file_content', { filePath: 'letter.docx' })).content).toBe('Dear Ann');
  await writeFile(join(workspace, 'plan.pdf'), buildTestPdf(['High tide']));
  expect((await call('read_file_content', { filePath: 'plan.pdf' })).content).toBe('High tide');
});

test('documents are searched and read to their end, and those without words are named', async () => {
  const { call, workspace } = await openTools({ 'projects/atlas/a.txt': 'Hull' });
  const pages = Array.from({ length: 30 }, (_, index) => `Storm ${index + 1} off Bornholm`);
  const document = { name: 'word/document.xml', content: '<w:p><w:t>Lost near Bornholm</w:t></w:p>' };
  await Promise.all([
    writeFile(join(workspace, 'letter.docx'), buildZip([document])),
    writeFile(join(workspace, 'log.pdf'), buildTestPdf(pages)),
    writeFile(join(workspace, 'scan.pdf'), buildTestPdf(['', ''])),
  ]);
  const { results, notSearched } = await call('search_files', { query: 'bornholm' });
  expect(results).toHaveLength(31);
  expect(results[0]).toMatchObject({ path: 'letter.docx', line: 1 });
  expect(results[30]).toMatchObject({ path: 'log.pdf', page: 30, text: 'Storm 30 off Bornholm' });
  expect(notSearched).toEqual([expect.stringMatching(/^scan\.pdf: /)]);

  const { offset } = results[30];
  expect(await call('read_file_content', { filePath: 'log.pdf', offset })).toMatchObject({
    content: '[Page 30]\nStorm 30 off Bornholm',
  });
  const { content, nextOffset } = await call('fs-read', { path: 'log.pdf', maxBytes: 100 }).then((part) =>
    call('fs-read-chunk', { path: 'log.pdf', offset: part.bytes }),
  );
  expect(content).toMatch(/Storm 30 off Bornholm$/);
  expect(nextOffset).toBeNull();
  expect((await call('search_files', { query: 'storm 7 ', path: 'log.pdf' })).results).toHaveLength(1);
});
