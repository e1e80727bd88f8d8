/*
 * Runs the Claude import routes against a test profile: a form is uploaded, the counts in the
 * reply are compared, and the stored files are read back to see what was really written. PROJECT
 * and CONVERSATIONS are shared between tests, so a message added there shifts the expected numbers
 * in more than one of them. The test about stopping calls the importer directly, because it has to
 * pass its own progress and cancel callbacks.
 */
import { expect, test } from 'vitest';
import { runImporter } from '../../../src/backend/server/utils/importers/run-importer.js';
import { createClaudeImportRoutes } from './claude.js';
import { openImportProfile, packZip, writeFiles } from './test-import-profile.js';

/**
 * The parent of messages that open a conversation; no message in the fixtures has this id itself.
 */
const FIRST = '00000000-0000-4000-8000-000000000000';
/**
 * Stands in the flattened text where a block could not be shown. Message a4 holds nothing else,
 * and is expected to leave no trace in the stored files.
 */
const PLACEHOLDER = '```\nThis block is not supported on your current device yet.\n```';

type Fields = Record<string, unknown>;

/**
 * Shared by the calls of message, so that each one built gets a later second than the one before.
 * The order holds up to 59 calls; after that the seconds start again at 00.
 */
let seconds = 0;
/** As exports of today write it: the text in blocks, and a flattened copy. */
function message(uuid: string, parent: string, content: (string | Fields)[], fields: Fields = {}) {
  seconds += 1;
  // The sender follows from the id: q1 is human, a1 is the assistant. The given fields are spread
  // last and so replace the defaults, as with the null time of q3.
  return {
    uuid,
    parent_message_uuid: parent,
    sender: uuid.startsWith('q') ? 'human' : 'assistant',
    created_at: `2026-10-04T18:00:${String(seconds % 60).padStart(2, '0')}.000123+00:00`,
    text: '',
    content: content.map((block) => (typeof block === 'string' ? { type: 'text', text: block } : block)),
    attachments: [],
    files: [],
    ...fields,
  };
}

/**
 * Two documents, of which d2 holds a single space; the tests expect a count of one document.
 */
const PROJECT = {
  uuid: 'p1',
  name: 'Jetty',
  description: 'Repairs',
  prompt_template: 'Answer in metric units.',
  docs: [
    { uuid: 'd1', filename: 'planks.txt', content: 'Larch, 28 mm.', created_at: '2026-02-02T08:00:00Z' },
    { uuid: 'd2', filename: 'empty.txt', content: ' ' },
  ],
};

/**
 * 26 characters 200 times make 5200, well over the 2000 at which log.txt is cut. This attachment
 * has no file name, and is expected to arrive whole.
 */
const PASTED = 'Minutes of the boat club. '.repeat(200);

/**
 * In c1 both q1 and q2 hang on FIRST, so the chat forks at its root, and the branch of q2 is the
 * one to be kept. c2 has neither a name nor a time for its first message, and c3 has no messages
 * and is not counted. That leaves two messages of c1 and three of c2.
 */
const CONVERSATIONS = [
  {
    uuid: 'c1',
    name: 'Huts in winter',
    chat_messages: [
      message('q1', FIRST, ['How many huts are there?']),
      message('a1', 'q1', ['Nine.']),
      message('q2', FIRST, ['How many huts are open in winter?']),
      message(
        'a2',
        'q2',
        [
          { type: 'thinking', thinking: 'I look it up.' },
          'I look.',
          { type: 'tool_use', name: 'web_search', input: { query: 'huts' } },
          { type: 'tool_result', content: [{ type: 'text', text: 'x'.repeat(600) }] },
          'Three.',
        ],
        { text: `${PLACEHOLDER}\n\nI look.\n\n${PLACEHOLDER}\n\nThree.` },
      ),
    ],
  },
  {
    uuid: 'c2',
    name: '',
    created_at: '2026-10-05T10:00:00Z',
    chat_messages: [
      message('q3', FIRST, [], {
        created_at: null,
        attachments: [{ file_name: '', file_type: 'txt', extracted_content: PASTED }],
      }),
      message('a3', 'q3', [
        { type: 'tool_use', name: 'create_file', input: { file_text: '12 planks' } },
        'Done.',
      ]),
      message(
        'q4',
        'a3',
        [
          { type: 'injected_prompt_block', prompt: 'x' },
          { type: 'voice_note', text: 'Thanks' },
        ],
        {
          attachments: [{ file_name: 'log.txt', file_type: 'txt', extracted_content: 'y'.repeat(2500) }],
          files: [{ file_name: 'plank.jpeg' }],
        },
      ),
      message('a4', 'q4', [], { text: PLACEHOLDER }),
    ],
  },
  { uuid: 'c3', name: 'Opened and left', chat_messages: [] },
];

test('what was said last arrives from the ZIPs as they were downloaded, once', async () => {
  const { upload, readImported, registry, ownJobs } = await openImportProfile(createClaudeImportRoutes);
  const form = {
    conversationsFile: [
      'conversations-000.zip',
      await packZip({
        'conversations.json': CONVERSATIONS,
        'memories.json': [{ conversations_memory: 'Sails' }],
      }),
    ],
    projectsFile: [
      'projects-000.zip',
      await packZip({ 'projects/p1.json': PROJECT, 'projects/p2.json': '{' }),
    ],
  } satisfies Parameters<typeof upload>[1];
  // Shared by both uploads, since a repeated import reports the same finds and losses. The error
  // comes from p2.json, a lone brace, which must not keep p1 from being read.
  const counts = {
    conversations: 2,
    projects: 1,
    errors: [expect.stringMatching(/^Projects file parsing error: /)],
    leftOut: {
      pictures: { count: 1, example: 'plank.jpeg' },
      remembered: { count: 1 },
      shortened: { count: 1, example: 'log.txt' },
    },
  };
  // Five are the messages, two from c1 and three from c2; the project document is counted apart
  // from them.
  expect(await upload('/import-claude-files', form)).toEqual({
    status: 200,
    body: { success: true, imported: 5, skippedDuplicates: 0, documents: 1, ...counts },
  });

  const files = await readImported('Claude');
  const texts = Object.entries(files).map(([name, messages]) => [
    name,
    messages.map(({ content }) => content),
  ]);
  // The 600 characters of the tool result are cut to 500 without a mark, the 2500 of log.txt to
  // 2000 with one. Just the latter counts as shortened above. The chat without a name is called by
  // its place in the list, counted from one.
  expect(Object.fromEntries(texts)).toEqual({
    'claude_conversation_2.jsonl': [
      `[Attached: file (txt)]\n${PASTED}`,
      '[Tool: create_file]\n12 planks\n\nDone.',
      `Thanks\n[Attached: log.txt (txt)]\n${'y'.repeat(2000)}... [truncated]\n[Image: plank.jpeg]`,
    ],
    'huts_in_winter.jsonl': [
      'How many huts are open in winter?',
      `I look.\n[Tool: web_search]\n[Tool result: ${'x'.repeat(500)}]\nThree.`,
    ],
    'jetty_planks-txt.jsonl': ['Larch, 28 mm.'],
  });
  // The first message has no time of its own, so it takes the one at which its chat was created.
  expect(files['claude_conversation_2.jsonl']).toMatchObject([
    {
      type: 'claude_conversation',
      timestamp: '2026-10-05T10:00:00Z',
      tags: [
        'speaker:user',
        'source:claude',
        'model:claude',
        'conversation:c2',
        'title:Claude Conversation 2',
        'has:attachments',
      ],
    },
    { tags: expect.arrayContaining(['speaker:assistant']) },
    { tags: expect.arrayContaining(['has:attachments', 'has:images']) },
  ]);
  expect(files['jetty_planks-txt.jsonl']).toMatchObject([
    {
      type: 'claude_project_document',
      tags: ['source:claude', 'type:project_document', 'project:Jetty', 'document:planks.txt'],
    },
  ]);
  expect(registry.listJobs()).toMatchObject([{ type: 'import-claude', status: 'completed' }]);
  expect(ownJobs.listJobs()).toMatchObject([{ type: 'embed-index' }]);

  // The same form again: five messages and one document make the six duplicates, and the files
  // must stay as they were.
  const { body } = await upload('/import-claude-files', form);
  expect(body).toMatchObject({ imported: 0, skippedDuplicates: 6, documents: 0, ...counts });
  expect(await readImported('Claude')).toEqual(files);
});

test('what was left for another question since the last import is marked', async () => {
  const { upload, readImported } = await openImportProfile(createClaudeImportRoutes);
  const [huts] = CONVERSATIONS;
  for (const count of [2, 4]) {
    // The first round brings q1 and a1 alone, the second all four. By then the chat goes on from
    // q2, so the pair already stored has to be marked afterwards.
    const chat = { ...huts, chat_messages: huts!.chat_messages.slice(0, count) };
    await upload('/import-claude-files', { conversationsFile: ['conversations.json', [chat]] });
  }
  const [messages] = Object.values(await readImported('Claude'));
  const isLeft = messages!.map(({ tags }) => tags.includes('version:left'));
  expect(isLeft).toEqual([true, true, false, false]);
});

test.each([
  [{}, '[Project: Jetty - Repairs]\n[Project Template: Answer in metric units.]\n\nWhich wood?'],
  [{ includeProjectContext: 'false' }, 'Which wood?'],
])('questions tell of their project with %j', async (options, question) => {
  const { upload, readImported } = await openImportProfile(createClaudeImportRoutes);
  // Messages without parents, and the only conversation without a list around it.
  const conversation = {
    name: 'Wood',
    project_uuid: 'p1',
    messages: [
      { sender: 'human', text: ' Which wood? ', created_at: '2025-01-01T00:00:00Z' },
      { sender: 'assistant', text: '  ', content: [{ type: 'thinking' }, { type: 'text', text: 'Larch.' }] },
    ],
  };
  // The options come last, so a row can override the fields above. The project has a document with
  // text, which makes the empty rest below prove that importProjectDocs was heeded.
  await upload('/import-claude-files', {
    conversationsFile: ['conversations.json', conversation],
    projectsFile: ['projects.json', [PROJECT]],
    importProjectDocs: 'false',
    ...options,
  });
  const { 'wood.jsonl': messages, ...others } = await readImported('Claude');
  // The question loses its outer spaces. The answer has a blank flattened text, so its words come
  // from the text block, and the thinking block adds nothing.
  expect(messages?.map(({ content }) => content)).toEqual([question, 'Larch.']);
  expect(messages?.[1]?.tags).toEqual(
    expect.arrayContaining(['conversation:claude_conversation_0', 'claude_project:Jetty']),
  );
  expect(others).toEqual({});
});

test.each<[string, () => unknown]>([
  ['projects-001.zip', () => packZip({ 'projects/p1.json': PROJECT })],
  ['0a1b2c3d-8456-403b-aeb7-8286ae6578c9.json', () => PROJECT],
])('%s brings projects without conversations', async (name, createFile) => {
  const { upload } = await openImportProfile(createClaudeImportRoutes);
  // The projects travel in the field for conversations, as the route refuses a form without that
  // one.
  const { body } = await upload('/import-claude-files', {
    conversationsFile: [name, (await createFile()) as object],
  });
  expect(body).toMatchObject({ imported: 0, conversations: 0, projects: 1, documents: 1, errors: [] });
});

test('an import that was stopped goes on where it ended', async () => {
  const { profileRoot, memoryPath, readImported } = await openImportProfile(createClaudeImportRoutes);
  await writeFiles(profileRoot, { 'conversations.json': CONVERSATIONS });
  const input = { conversationsPath: `${profileRoot}/conversations.json` };
  const told: unknown[] = [];
  const stopped = await runImporter('importClaudeFiles', input, {
    baseMemoryPath: memoryPath,
    onProgress: (...progress) => told.push(progress),
    // The first report makes the length 1, so the next check stops the import. The report of the
    // stop makes it 2. The first conversation is still written in full, which gives the two
    // messages below.
    shouldCancel: () => told.length === 1,
  });
  expect(stopped).toMatchObject({ imported: 2, conversations: 1, cancelled: true });
  expect(told).toEqual([
    [1, 3, 'Processing conversation 1/3: Huts in winter'],
    [1, 3, 'Cancelled at 1/3'],
  ]);
  // A fresh run over the same file skips the two messages already stored and adds the three of c2.
  const rest = await runImporter('importClaudeFiles', input, { baseMemoryPath: memoryPath });
  expect(rest).toMatchObject({ imported: 3, skippedDuplicates: 2 });
  expect(Object.keys(await readImported('Claude'))).toHaveLength(2);
});

test.each([
  [{}, 400, 'No conversations file uploaded'],
  [{ conversationsFile: ['chats.txt', '[]'] }, 400, 'Please upload a JSON file'],
  [
    { conversationsFile: ['a.json', '[]'], projectsFile: ['b.txt', ''] },
    400,
    'Projects file must be a JSON file',
  ],
  [{ conversationsFile: ['a.json', '[{"uuid": "c1"'] }, 500, 'Failed to import Claude files: '],
] as const)('refuses %j', async (fields, status, error) => {
  const { upload, registry } = await openImportProfile(createClaudeImportRoutes);
  expect(await upload('/import-claude-files', fields as never)).toEqual({
    status,
    body: expect.objectContaining({ error: expect.stringContaining(error) }),
  });
  // The first three rows are refused before a job exists. The cut-off JSON has a proper name, so
  // it gets as far as the importer and leaves a failed job.
  expect(registry.listJobs().map((job) => job.status)).toEqual(status === 500 ? ['failed'] : []);
});
