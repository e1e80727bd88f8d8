import { mkdir, symlink } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { openLumoraTools } from './test-lumora-tools.js';

const { getLumoraTools, beginTurn } = await openLumoraTools();
const namesOn = (...views: string[]) => getLumoraTools(...views).map(({ name }) => name);

test('each screen has its own tools, after those that are at hand everywhere', () => {
  const everywhere = namesOn();
  expect(everywhere).toEqual(expect.arrayContaining(['memory-search', 'read_memory', 'search_global_chats']));
  expect(everywhere).not.toContain('write_file_content');
  for (const view of ['home', 'Flows', 'constructor']) expect(namesOn(view)).toEqual(everywhere);
  expect(namesOn('flows').slice(everywhere.length)).toEqual([
    'add_orchestrator_input',
    'read_orchestrator_responses',
    'list_recent_orchestrators',
    'read_all_canvas_responses',
    'list_canvas_nodes',
    'read_node_content',
    'add_note',
    'connect_nodes',
    'move_node',
    'remove_node',
    'spawn_roundtable',
    'fire_roundtable',
    'read_roundtable_responses',
    'create_decision_point',
    'auto_layout_graph',
    'clear_canvas',
  ]);
  for (const view of ['flows', 'notebook', 'contentWriting', 'bio']) {
    expect(new Set(namesOn(view)).size).toBe(namesOn(view).length);
  }
});

test.each([
  ['memory-search', null],
  ['write_file_content', "Tool 'write_file_content' is not available in the overlay."],
  ['constructor', "Tool 'constructor' is not available in the overlay."],
  ['clear_canvas', "clear_canvas is only available on Flows. Currently on 'home'."],
  [
    'add_orchestrator_input',
    "add_orchestrator_input is only available on the Flows canvas. The user is currently on 'home'. Tell them to switch to Flows first if they want canvas orchestration.",
  ],
  ['read_bio', 'Invalid bioId — expected format bio_<timestamp>_<random>.'],
])('%s on the home screen: %s', async (name, answer) => {
  expect(await beginTurn({ currentView: 'home' })(name)).toBe(answer);
});

test('what deletes, or runs by itself, waits for a yes that names it', async () => {
  const nodes = [{ id: 'n1', type: 'textContextBlock', data: { label: 'Packing list', content: 'Tent' } }];
  const { beginTurn, userConsent, changes, memoryManager } = await openLumoraTools();
  await memoryManager.saveGraphDefinition('trip', { nodes, edges: [] });
  const on = (currentView: string) => beginTurn({ currentView, viewContext: { graphId: 'trip' } });
  const tasks = on('scheduledTasks');
  const { task } = await tasks('create_scheduled_task', {
    name: 'Weather',
    code: 'return 1',
    schedule: '0 9 * * *',
  });
  expect(userConsent.asked).toEqual([]);

  userConsent.outcome = 'declined';
  const calls: [string, string, object, string][] = [
    ['scheduledTasks', 'delete_scheduled_task', { id: task.id }, 'Delete the scheduled task “Weather”?'],
    [
      'scheduledTasks',
      'update_scheduled_task',
      { id: task.id, code: '2' },
      'Change the scheduled task “Weather”?',
    ],
    ['flows', 'remove_node', { nodeId: 'n1' }, 'Delete “Packing list” from the canvas?'],
    ['flows', 'clear_canvas', { confirm: true }, 'Clear the whole canvas?'],
    [
      'news',
      'update_news_directive',
      { directive: 'Only good news' },
      'Give every news scan new instructions?',
    ],
  ];
  for (const [view, name, args, title] of calls) {
    expect(await on(view)(name, args as never)).toContain('said no');
    expect(userConsent.asked.at(-1)).toMatchObject({ title });
  }
  expect((await tasks('list_scheduled_tasks')).count).toBe(1);
  expect(changes).toEqual([]);
});

test('a model is not told where on this machine the files lie', async () => {
  const { profileRoot, beginTurn } = await openLumoraTools();
  const pieces = join(profileRoot, 'profile/content-writing/pieces');
  await mkdir(pieces, { recursive: true });
  // A link to itself, which nobody can read.
  await symlink(join(pieces, 'piece_1.json'), join(pieces, 'piece_1.json'));
  const answer = await beginTurn()('read_content_piece', { pieceId: 'piece_1' });
  expect(answer).toMatch(/^Failed to read piece: ELOOP.*'\/profile/);
});

test('the assistant sees the window, or is told that there is none to see', async () => {
  let png: Uint8Array | null = Buffer.from('picture');
  const { openTurn } = await openLumoraTools({}, { captureMainViewScreenshot: async () => png });
  expect(await openTurn()('screenshot_current_view', {})).toMatchObject({
    resultText: expect.stringMatching(/^Screenshot captured/),
    imageBlock: { source: { media_type: 'image/png', data: Buffer.from('picture').toString('base64') } },
  });
  png = null;
  expect(await openTurn()('screenshot_current_view', {})).toEqual({
    resultText:
      'Screenshot capture failed — the window may have been closed. Continue without visual context.',
    isError: true,
  });
});
