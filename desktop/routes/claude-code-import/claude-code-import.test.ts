import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { readConversationTurns } from '../../../src/frontend/src/explorer/files/conversation-turns.js';
import { startTestServer } from '../../server/test-server.js';
import { startFakeProvider } from '../../testing/fake-provider.js';

const home = await mkdtemp(join(tmpdir(), 'claude-code-'));
vi.stubEnv('HOME', home);
vi.stubEnv('USERPROFILE', '');
const provider = await startFakeProvider();
for (const [name, url] of Object.entries(provider.env)) vi.stubEnv(name, url);
afterAll(async () => {
  await provider.stop();
  await rm(home, { recursive: true });
});

const api = await startTestServer();
const projects = join(home, '.claude', 'projects');
const trackerPath = join(api.host.dataRoot, 'logs', 'cc-import-tracker.json');
const storedPath = (project: string) =>
  join(api.profileDir, 'memories', 'Claude Code', 'imported', `${project}.jsonl`);

beforeEach(async () => {
  await rm(projects, { recursive: true, force: true });
  await rm(trackerPath, { force: true });
  await api.host.settings.saveSettings({
    ccAutoImportAllowedProfiles: undefined,
    ccImportAllowedProjects: undefined,
  });
});

/** Lines follow each other a minute apart, unless they say otherwise. */
async function writeSession(path: string, lines: object[]): Promise<void> {
  const file = join(projects, `${path}.jsonl`);
  await mkdir(dirname(file), { recursive: true });
  const records = lines.map((line, minute) =>
    JSON.stringify({ timestamp: new Date(Date.UTC(2026, 9, 12, 7, minute)).toISOString(), ...line }),
  );
  await writeFile(file, `${records.join('\n')}\n{"type": "user", "cut sh`);
}
const asked = (text: unknown, rest: object = {}) => ({ type: 'user', message: { content: text }, ...rest });
const answered = (text: string, rest: object = {}) => ({
  type: 'assistant',
  message: { model: 'claude-opus-4-8', content: [{ type: 'text', text }] },
  ...rest,
});
const talk = (answers: number, name = '') =>
  Array.from({ length: answers }, (_, place) => answered(`This is answer number ${place} ${name}`));

async function readStored(project: string) {
  const text = await readFile(storedPath(project), 'utf8').catch(() => '');
  const records = text
    .split('\n')
    .filter(Boolean)
    .map((line) => JSON.parse(line));
  return {
    turns: records.filter(({ type }) => type === 'claude_code_conversation'),
    summaries: records.filter(({ type }) => type === 'conversation_summary'),
  };
}

async function untilDone() {
  return vi.waitFor(async () => {
    const { body } = await api.get('/claude-code/status');
    expect(body.running).toBe(false);
    return body;
  });
}

async function importSessions(...sessionIds: string[]) {
  expect(await api.post('/claude-code/import', { sessionIds })).toMatchObject({ status: 200 });
  return untilDone();
}

test('only what user and model have said is kept, as the thread ended', async () => {
  const links = (id: string, parentUuid: string | null) => ({ uuid: id, parentUuid });
  await writeSession('-code-tides/s1', [
    { type: 'file-history-snapshot', version: '2.1.88' },
    asked('Caveat: written by the assistant itself', { ...links('1', null), isMeta: true }),
    asked('<command-name>/clear</command-name> and more', links('2', '1')),
    asked('The first try, which was taken back again', links('3', '2')),
    answered('An answer that nobody wanted to keep', links('4', '3')),
    asked('Low water is shown an hour\u2028late.', { ...links('5', '2'), cwd: '/code/tides' }),
    answered('Words of a helper that nobody reads', { ...links('6', null), isSidechain: true }),
    asked(
      [{ type: 'tool_result', content: 'src/table.ts:8: time.getHours()' }, { type: 'image' }],
      links('7', '5'),
    ),
    answered('The table mixes local time and UTC.', links('8', '7')),
    { type: 'system', ...links('9', null), logicalParentUuid: '8' },
    asked('This session is being continued from before', { ...links('10', '9'), isCompactSummary: true }),
    asked('  low WATER is shown an hour late.', links('11', '10')),
    {
      ...answered('API Error: 500 Internal server error', links('12', '11')),
      message: { model: '<synthetic>', content: [{ type: 'text', text: 'API Error: 500 Internal error' }] },
    },
    asked('Too short', links('13', '11')),
  ]);
  await writeSession('-code-tides/agent-0a1b2c3d', talk(3));
  await importSessions('s1');
  expect((await api.get('/claude-code/status')).body.leftOut).toEqual({ pictures: { count: 1 } });
  const { turns, summaries } = await readStored('-code-tides');
  expect(turns.map(({ content }) => content)).toEqual([
    'Low water is shown an hour\u2028late.',
    'The table mixes local time and UTC.',
  ]);
  expect(turns[0]).toMatchObject({
    timestamp: '2026-10-12T07:05:00.000Z',
    tags: [
      'speaker:user',
      'source:claude-code',
      'model:claude',
      'session:s1',
      'project:-code-tides',
      'title:-code-tides',
    ],
  });
  expect(summaries).toMatchObject([
    {
      content: [
        'Session: s1',
        'Project: /code/tides',
        'Duration: 12 minutes',
        'Messages: 4 (3 user, 1 assistant)',
        'Models: claude-opus-4-8',
        '',
        'Opening: Low water is shown an hour\u2028late.',
        '',
        'Key topics:',
        '- low WATER is shown an hour late.',
        '- Too short',
        '',
        'Final topic: Too short',
      ].join('\n'),
      data: { messageCount: 4, duration: 12, importSource: 'manual' },
    },
  ]);
  const { sessions } = (await api.get('/claude-code/discover')).body;
  expect(sessions).toMatchObject([{ sessionId: 's1', version: '2.1.88', alreadyImported: true }]);
});

test('words typed while the model works, and behind a command, are kept without the notes around them', async () => {
  const queued = (prompt: unknown, rest: object = {}) => ({
    type: 'attachment',
    attachment: { type: 'queued_command', prompt, ...rest },
  });
  const note = '<task-notification>\n<status>The helper has finished</status>\n</task-notification>';
  const lines = [
    asked([
      { type: 'text', text: '<ide_opened_file>The user opened tides.ts</ide_opened_file>' },
      { type: 'text', text: 'Why is the harbour dry?\n\n<system-reminder>Keep it short</system-reminder>' },
    ]),
    queued('Use the chart of 2019, not the new one'),
    queued([{ type: 'text', text: 'And mind the summer time' }]),
    queued('港口今天为什么没有水？'),
    queued(note),
    asked(note),
    asked('<bash-stdout>twelve files were changed</bash-stdout><bash-stderr></bash-stderr>'),
    asked('<bash-input>git log --oneline tides.ts</bash-input>'),
    asked('<command-name>/plan</command-name>\n<command-args>Show the tides\nof a whole week</command-args>'),
    asked('What does a `<system-reminder>x</system-reminder>` do?'),
    { type: 'attachment', attachment: { type: 'todo_reminder', prompt: 'Nobody has written this one' } },
  ];
  const linked = lines.map((line, place) => ({
    ...line,
    uuid: `${place}`,
    parentUuid: place > 0 ? `${place - 1}` : null,
  }));
  await writeSession('-code-harbour/s2', linked);
  await importSessions('s2');
  const { turns } = await readStored('-code-harbour');
  expect(turns.map(({ content, tags }) => [tags[0], content])).toEqual(
    [
      'Why is the harbour dry?',
      'Use the chart of 2019, not the new one',
      'And mind the summer time',
      '港口今天为什么没有水？',
      'git log --oneline tides.ts',
      'Show the tides\nof a whole week',
      'What does a `<system-reminder>x</system-reminder>` do?',
    ].map((said) => ['speaker:user', said]),
  );
});

test('what the user has typed into questions and refusals, or pasted, is theirs; what they have chosen is not', async () => {
  const result = (content: string, toolUseResult: unknown, rest: object = {}) => ({
    type: 'user',
    message: { content: [{ type: 'tool_result', content, ...rest }] },
    toolUseResult,
  });
  const labels = (...names: string[]) => names.map((label) => ({ label }));
  const questions = [
    { question: 'Which harbour first?', options: labels('Husum', 'Büsum') },
    { question: 'Which days?', multiSelect: true, options: labels('Monday', 'Friday') },
    { question: 'Which unit?', options: labels('Metres', 'Feet') },
  ];
  const answers = {
    'Which harbour first?': 'The one with the broken gauge',
    'Which days?': 'Monday, Whenever the moon is new',
    'Which unit?': 'Metres',
  };
  const refusal =
    "The user doesn't want to proceed with this tool use. The tool use was rejected (eg. if it was a file edit). To tell you how to proceed, the user said:\n";
  const local = (name: string, args: string) =>
    asked(`<command-name>/${name}</command-name>\n  <command-message>${name}</command-message>
            <command-args>${args}</command-args>`);
  await writeSession('-code-words/typed', [
    local('model', 'claude-opus-5-6-with-more-context'),
    asked('What is odd?\n\n<pasted_content id="65ee">\nLow water: 9 m\n</pasted_content id="65ee">\n'),
    result('The user answered: …', {
      questions,
      answers,
      annotations: { 'Which unit?': { notes: 'As on the old sea chart' } },
    }),
    result(`${refusal}Leave old.txt alone,\nmy brother needs it`, `Error: ${refusal}`, { is_error: true }),
    result(`${refusal}only a file that says so`, {}),
  ]);
  const { sessions } = (await api.get('/claude-code/discover')).body;
  expect(sessions[0].firstMessage).toBe('What is odd? Low water: 9 m');
  await importSessions('typed');
  const { turns } = await readStored('-code-words');
  expect(turns.map(({ content }) => content)).toEqual([
    'What is odd?\n\nLow water: 9 m',
    'The one with the broken gauge\nWhenever the moon is new\nAs on the old sea chart',
    'Leave old.txt alone,\nmy brother needs it',
  ]);
});

test('a profile gets the whole of a session that another one had imported, also when it has gone on since', async () => {
  const timestamp = '2026-10-12T07:00:00.000Z';
  const imported = { importedAt: timestamp, importVersion: 2, saidUntil: timestamp };
  const importedSessions = {
    ours: { ...imported, saidUntilByProfile: { other: timestamp } },
    // Earlier versions did not tell profiles apart.
    earlier: imported,
  };
  for (const name of Object.keys(importedSessions)) {
    const before = asked(`How high is the tide at the weir of ${name}?`);
    await writeSession(`-code-shared/${name}`, [before, asked(`And how low at the bridge of ${name}?`)]);
  }
  await writeFile(trackerPath, JSON.stringify({ version: 1, importedSessions }));
  await importSessions('ours', 'earlier');
  expect((await readStored('-code-shared')).turns).toHaveLength(4);
});

test('every word of a session can be read, in order, also what is no memory of its own', async () => {
  // Some lines of one moment, and the newer session first.
  const at = (day: number) => ({ timestamp: `2026-11-0${day}T08:00:00.000Z` });
  await writeSession('-code-ferry/newer', [asked('When does the last ferry leave?', at(5))]);
  await writeSession('-code-ferry/older', [
    asked('Hello', at(3)),
    answered('Good morning! What shall we build?', at(3)),
    asked('Go on', at(3)),
    answered('The timetable of the ferry is in.', at(3)),
    asked('Go on', at(3)),
    answered('Done.', at(3)),
  ]);
  await importSessions('newer', 'older');
  await writeSession('-code-ferry/last', [asked('Thanks', at(6))]);
  await importSessions('last', 'older');
  const read = async () => {
    const turns = readConversationTurns(await readFile(storedPath('-code-ferry'), 'utf8'));
    return turns?.map(({ speaker, content }) => `${speaker}: ${content}`);
  };
  expect(await read()).toEqual([
    'Session: ### Hello',
    'You: Hello',
    'Claude Opus 4.8: Good morning! What shall we build?',
    'You: Go on',
    'Claude Opus 4.8: The timetable of the ferry is in.',
    'You: Go on',
    'Claude Opus 4.8: Done.',
    'Session: ### When does the last ferry leave?',
    'You: When does the last ferry leave?',
    'Session: ### Thanks',
    'You: Thanks',
  ]);
  const { messages } = (await api.get('/past-conversations/older')).body;
  expect(messages.map(({ text }: { text: string }) => text)).toEqual([
    'Hello',
    'Good morning! What shall we build?',
    'Go on',
    'The timetable of the ferry is in.',
    'Go on',
    'Done.',
  ]);
});

test('a resumed session brings only what is new, and a second import nothing', async () => {
  const old = [
    asked('How high is the tide tonight?', { uuid: 'a', parentUuid: null }),
    answered('Two metres, at half past nine.', { uuid: 'b', parentUuid: 'a' }),
  ];
  await writeSession('-code-boat/first', old);
  await importSessions('first');
  const more = asked('And in the morning, before work?', { uuid: 'c', parentUuid: 'b' });
  await writeSession('-code-boat/resumed', [...old, more]);
  // The same words in a session of its own.
  await writeSession('-code-boat/other', [asked('How high is the tide tonight?')]);
  await importSessions('first', 'resumed', 'other');
  const { turns, summaries } = await readStored('-code-boat');
  const sessions = turns.map(({ tags, content }) => `${tags[3]} ${content.slice(0, 8)}`);
  expect(sessions.sort()).toEqual([
    'session:first How high',
    'session:first Two metr',
    'session:other How high',
    'session:resumed And in t',
  ]);
  expect(summaries).toHaveLength(3);
});

test('unattended imports take one opted-in session at a time, and those that fail last', async () => {
  const check = async () => (await api.get('/claude-code/auto-import-check?force=true')).body;
  const allow = (allowed: string[]) => api.post('/claude-code/projects/allowlist', { allowed });
  expect((await api.get('/claude-code/auto-import-check')).body.action).toBe('deferred-to-nightly');
  expect(await check()).toMatchObject({ action: 'skipped', allowedProfiles: [] });
  await api.post('/claude-code/auto-import-profiles', { profiles: ['tester'] });
  await writeSession('-code-old/older', talk(8));
  await writeSession('-code-bad/newest', talk(9));
  await writeSession('-code-old/short', talk(7));
  expect(await check()).toMatchObject({ action: 'no-allowed-projects', totalSessions: 3 });
  await allow(['-code-old', '-code-bad']);
  // Nothing can be written here.
  await mkdir(storedPath('-code-bad'), { recursive: true });

  const taken: string[] = [];
  for (let night = 1; night <= 3; night++) {
    const { sessionId } = await check();
    taken.push(sessionId);
    if ((await untilDone()).errors.length > 0) taken.push('failed');
  }
  expect(taken).toEqual(['newest', 'failed', 'older', 'newest', 'failed']);
  const { notifications } = (await api.get('/notifications')).body;
  const failure = { title: 'CC Import Failed', message: 'Imported 0/1 session (1 error)' };
  expect(notifications).toContainEqual(expect.objectContaining(failure));
  await rm(storedPath('-code-bad'), { recursive: true });
  await check();
  await untilDone();
  expect(await check()).toMatchObject({ action: 'none_eligible', alreadyImported: 2 });
  const listed = (await api.get('/claude-code/projects')).body.projects;
  expect(listed).toContainEqual(expect.objectContaining({ projectDir: '-code-old', totalNew: 1 }));
});

test('of a session that goes on after its import, the night brings what is new, and nothing that was deleted', async () => {
  await api.post('/claude-code/auto-import-profiles', { profiles: ['tester'] });
  await api.post('/claude-code/projects/allowlist', { allowed: ['-code-long'] });
  const check = async () => {
    const { body } = await api.get('/claude-code/auto-import-check?force=true');
    await untilDone();
    return body.sessionId ?? body.action;
  };
  const said = talk(8, 'before');
  await writeSession('-code-long/used', said);
  expect([await check(), await check()]).toEqual(['used', 'none_eligible']);
  const stored = (await readStored('-code-long')).turns;
  await api.post('/archived-memories/delete', { ids: [stored[0]!.id] });
  // As in a profile that comes from a backup, which lacks what came last.
  const lines = (await readFile(storedPath('-code-long'), 'utf8')).split('\n');
  const rest = lines.filter((line) => !line.includes('answer number 7'));
  await writeFile(storedPath('-code-long'), rest.join('\n'));

  await writeSession('-code-long/used', [...said, asked('And what about the spring tide?')]);
  await writeSession('-code-long/newest-one', talk(8, 'of another'));
  const { sessions } = (await api.get('/claude-code/discover')).body;
  expect(sessions.map(({ alreadyImported }: { alreadyImported: boolean }) => alreadyImported)).toEqual([
    false,
    false,
  ]);
  expect([await check(), await check()]).toEqual(['newest-one', 'none_eligible']);
  const { turns, summaries } = await readStored('-code-long');
  const used = turns.filter(({ tags }) => tags.includes('session:used'));
  expect(used.map(({ content }) => content)).toEqual([
    ...said.slice(1).map(({ message }) => message.content[0]!.text),
    'And what about the spring tide?',
  ]);
  expect(summaries.map(({ content }) => content.split('\n')[2])).toEqual([
    'Messages: 8 (1 user, 7 assistant)',
    'Messages: 8 (0 user, 8 assistant)',
  ]);
});

test('what the user has taken back since the last import is read no more', async () => {
  const at = (uuid: string, parentUuid: string | null) => ({ uuid, parentUuid });
  const said = [
    asked('Where does the ferry go today?', at('a', null)),
    answered('It goes to Mull, and to Iona.', at('b', 'a')),
    asked('Then delete the whole timetable', at('c', 'b')),
  ];
  await writeSession('-code-back/rewound', said);
  await importSessions('rewound');
  await writeSession('-code-back/rewound', [...said, asked('Then print the whole timetable', at('d', 'b'))]);
  await importSessions('rewound');
  const { body } = await api.get('/past-conversations/rewound');
  expect(body.messages.map(({ text }: { text: string }) => text)).toEqual([
    'Where does the ferry go today?',
    'It goes to Mull, and to Iona.',
    'Then print the whole timetable',
  ]);
  expect((await readStored('-code-back')).turns).toHaveLength(4);
});

test('what the user has deleted of a session stays away when it is imported again', async () => {
  const secret = 'I have kissed him at the weir';
  await writeSession('-code-secret/told', [
    asked(secret),
    ...talk(2),
    asked('When is high water tomorrow?'),
    answered('At noon, and again at midnight.'),
  ]);
  await importSessions('told');
  const { turns, summaries } = await readStored('-code-secret');
  const told = turns.find(({ content }) => content === secret);
  await api.post('/archived-memories/delete', { ids: [told.id, summaries[0].id] });
  await importSessions('told');
  expect(await readFile(storedPath('-code-secret'), 'utf8')).not.toContain(secret);
  expect((await readStored('-code-secret')).turns).toHaveLength(2);
});

test.each(['archive', 'delete'])(
  'of a session that was deleted, nothing comes back with an import (%s)',
  async (way) => {
    const said = [
      asked('Hello'),
      asked(`I have kissed him at the old weir, ${way}`),
      answered('Lovely.'),
      asked('Tell nobody'),
      asked(`i have kissed him at the OLD weir,  ${way}`),
    ];
    await writeSession(`-code-gone/${way}`, said);
    await importSessions(way);
    const { messages } = (await api.get(`/past-conversations/${way}`)).body;
    // As the user deletes it where they read it.
    const ids = messages.flatMap(({ ids }: { ids: string[] }) => ids);
    await api.post(`/archived-memories/${way}`, { ids, isForgetting: true });
    const listTold = async () => {
      const { turns, summaries } = await readStored('-code-gone');
      return [...turns, ...summaries].filter(({ tags }) => !tags.includes('dream:archived'));
    };
    expect(await importSessions(way)).toMatchObject({ completed: 1, unchanged: 1 });
    expect(await listTold()).toEqual([]);
    await writeSession(`-code-gone/${way}`, [...said, asked('When is high water tomorrow?')]);
    await importSessions(way);
    expect((await listTold()).map(({ content }) => content.split('Opening: ').at(-1))).toEqual([
      'When is high water tomorrow?',
      'When is high water tomorrow?',
    ]);
    await rm(storedPath('-code-gone'));
  },
);

test('of sessions in the repository of a private project, only those who work there hear', async () => {
  const { body: project } = await api.post('/projects/create', { projectName: 'Nightjar' });
  const now = new Date().toISOString();
  await writeSession('-work-nightjar/rival', [
    asked('Nobody may hear of Mumbleforth and its rival', { cwd: '/work/nightjar', timestamp: now }),
    answered('The plan for Mumbleforth has four steps.', { timestamp: now }),
  ]);
  await importSessions('rival');
  const headers = { 'x-kestrelbay-actor': 'external-ai' };
  const paths = [
    '/session-brief',
    '/session-brief?projectId=/work/nightjar',
    '/session-brief?projectId=/other/nightjar',
    '/context-relevant?query=Mumbleforth',
    '/wfp/search?q=Mumbleforth',
  ];
  const whoTells = async () => {
    const texts = await Promise.all(paths.map(async (path) => (await api.request(path, { headers })).text()));
    return paths.filter((_, place) => /Nobody may hear|four steps/.test(texts[place]!));
  };
  expect(await whoTells()).toEqual(paths.filter((path) => !path.includes('other')));
  await api.request(`/projects/${project.id}`, {
    method: 'PATCH',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ isPrivate: true }),
  });
  expect(await whoTells()).toEqual(['/session-brief?projectId=/work/nightjar']);
  // Earlier versions noted the folder only in the text. What is left without the summary is as private.
  const { summaries } = await readStored('-work-nightjar');
  const text = await readFile(storedPath('-work-nightjar'), 'utf8');
  await writeFile(storedPath('-work-nightjar'), text.replace('"folder":"/work/nightjar",', ''));
  expect(await whoTells()).toEqual(['/session-brief?projectId=/work/nightjar']);
  await api.post('/archived-memories/delete', { ids: [summaries[0].id], isForgetting: true });
  expect(await whoTells()).not.toContain('/context-relevant?query=Mumbleforth');
});

test('a run that is stopped says so, and leaves the rest for later', async () => {
  for (const name of ['a', 'b', 'c']) await writeSession(`-code-many/${name}`, talk(60, name));
  await api.post('/claude-code/import', { sessionIds: ['a', 'b', 'c'] });
  expect(await api.post('/claude-code/import', { sessionIds: ['a'] })).toMatchObject({ status: 409 });
  const { jobs } = (await api.get('/jobs')).body;
  const job = jobs.findLast(({ type }: { type: string }) => type === 'import-claude-code');
  await api.post(`/jobs/${job.id}/cancel`);
  const { completed, errors } = await untilDone();
  expect(errors).toEqual([{ sessionId: null, error: 'cancelled' }]);
  const { sessions } = (await api.get('/claude-code/discover')).body;
  const imported = sessions.filter(({ alreadyImported }: { alreadyImported: boolean }) => alreadyImported);
  expect(imported).toHaveLength(completed);
});

test('what was special about working together is noted once, and not unwatched before the user has agreed', async () => {
  await api.host.settings.saveSettings({ anthropicApiKey: 'a', ccAutoImportAllowedProfiles: ['tester'] });
  await api.post('/claude-code/projects/allowlist', { allowed: ['-code-pairs'] });
  const session = (name: string) =>
    writeSession(`-code-pairs/${name}`, [
      asked(`${name}: ${'Please keep the tide table. '.repeat(12)}`, { cwd: '/code/pairs' }),
      ...talk(8, name),
    ]);
  const readNotes = async () => {
    const { profile } = (await api.get('/collaboration-profile')).body;
    return profile.observations.map(({ note }: { note: string }) => note);
  };
  for (const name of ['one', 'two', 'three']) await session(name);
  provider.reply('The user drew the table before any code was written.');
  await importSessions('one');
  provider.reply('Before any code, the user drew a table.');
  await importSessions('two');
  provider.reply('None.');
  await importSessions('three');
  const findTurns = async (name: string) =>
    (await readStored('-code-pairs')).turns.flatMap(({ id, tags }) =>
      tags.includes(`session:${name}`) ? id : [],
    );
  const forget = async (name: string) =>
    api.post('/archived-memories/delete', { ids: await findTurns(name), isForgetting: true });

  await session('deleted');
  const answer = provider.hold('The user asked for the tide table in rhyme.');
  const asksBefore = provider.requests.length;
  await api.post('/claude-code/import', { sessionIds: ['deleted'] });
  await vi.waitFor(() => expect(provider.requests.length).toBeGreaterThan(asksBefore));
  await forget('deleted');
  answer();
  await untilDone();
  expect(await readNotes()).toEqual(['The user drew the table before any code was written.']);
  const asks = provider.requests.length;
  await session('four');
  expect((await api.get('/claude-code/auto-import-check?force=1')).body.sessionId).toBe('four');
  await untilDone();
  expect(provider.requests).toHaveLength(asks);

  const briefOf = async (folder: string) => (await api.get(`/session-brief?projectId=${folder}`)).body.brief;
  expect(await briefOf('/code/pairs')).toContain('The user drew the table');
  expect(await briefOf('/code/other')).not.toContain('The user drew the table');
  await forget('one');
  expect(await readNotes()).toEqual([]);
  await api.host.settings.saveSettings({ anthropicApiKey: '' });
});

test('a damaged tracker is set aside, and costs no session', async () => {
  await writeSession('-code-a/one', [asked('Something long enough to keep')]);
  await writeFile(trackerPath, '{"importedSessions": {"one": {"impo');
  const find = async () => (await api.get('/claude-code/discover')).body.sessions;
  expect(await find()).toMatchObject([{ alreadyImported: false }]);
  await importSessions('one');
  expect(await find()).toMatchObject([{ alreadyImported: true }]);
});

test.each([
  ['/claude-code/import', undefined, 400],
  ['/claude-code/import', { sessionIds: ['nobody knows it'] }, 404],
  ['/claude-code/projects/allowlist', { allowed: 'all' }, 400],
  ['/claude-code/projects/allowlist', { allowed: Array(1001).fill('a') }, 400],
  ['/claude-code/auto-import-profiles', { profiles: 'tester' }, 400],
  ['/claude-code/auto-import-profiles', undefined, 200],
])('%s answers %j with %i', async (path, body, status) => {
  expect(await api.post(path, body)).toMatchObject({ status });
});
