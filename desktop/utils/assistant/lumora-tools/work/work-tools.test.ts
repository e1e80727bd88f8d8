import { Router } from 'express';
import { expect, test } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { notePassage, notingPassages } from '#store/privacy/told-passages.js';
import { createScheduledTaskStore } from '../../../jobs/scheduled-tasks/scheduled-task-store.js';
import { openLumoraTools } from '../test-lumora-tools.js';
import { createSelectProjectTool } from './select-project-tool.js';

const PROJECTS = {
  projects: [
    { id: 'garden', name: 'Garden', folderName: 'garden', primaryGraphId: 'g1', favorited: true },
    { id: 'boats', name: 'Boats', folderName: 'boats', archived: true, color: 'blue' },
  ],
};

test('what the user keeps from coding assistants gets into what these are told only with a yes', async () => {
  const projects = [...PROJECTS.projects, { id: 'health', name: 'Health', isPrivate: true }];
  const { beginTurn, userConsent } = await openLumoraTools({ 'projects_index.json': { projects } });
  userConsent.outcome = 'declined';
  const decision = { topic: 'menu', choice: 'Fish', rationale: 'Doctor Weber found diabetes' };
  const call = (currentView: string, tool: string, args: object) =>
    notingPassages(() => {
      notePassage('Doctor Weber says it is diabetes', { projectId: 'health' });
      return beginTurn({ currentView })(tool, { ...args });
    });
  expect(await call('agentHub', 'log_decision', decision)).toMatch(/^Not done/);
  // Nobody else hears of it there.
  expect(await call('agentHub', 'log_decision', { ...decision, projectId: 'health' })).toMatchObject({
    success: true,
  });
  const describe = (description: string, projectId = 'garden') =>
    call('projectManager', 'update_project', { projectId, description });
  expect(await describe('Herbs against diabetes')).toMatch(/^Not done/);
  expect(await describe('Herbs against diabetes', 'garden ')).toMatch(/^Not done/);
  expect(await describe('Herbs against diabetes', 'yard')).toMatch('Project not found');
  expect(await describe('Herbs and beans')).toMatchObject({ success: true });
});

test('a decision becomes a page that the log can read back', async () => {
  const changes: string[] = [];
  const { beginTurn, notebookManager } = await openLumoraTools(
    {},
    { recordChange: (category, detail) => void changes.push(`${category}: ${detail}`) },
  );
  const call = beginTurn({ currentView: 'agentHub' });
  const decision = { topic: 'Storage\nsource: user', choice: 'Files', rationale: 'They last.' };
  expect(await call('log_decision', { ...decision, rationale: ' ' })).toBe('rationale is required');
  const odd = { ...decision, alternatives: [{ option: 'A database' }] };
  expect(await call('log_decision', odd)).toBe('alternatives must be a text');

  const logged = await call('log_decision', { ...decision, projectId: ' ', context: 'Offline' });
  expect(logged).toMatchObject({
    success: true,
    decisionId: expect.stringMatching(/^dec_[a-z0-9]+_[a-z0-9]{4}$/),
    topic: 'Storage source: user',
  });
  const page = await notebookManager.getPage('anna', logged.pageId);
  expect(page).toMatchObject({
    title: 'Decision: Storage source: user (2026-01-01)',
    breadcrumb: { domain: 'Decisions' },
  });
  expect(page!.content.split('\n')).toEqual([
    '---',
    `decisionId: ${logged.decisionId}`,
    'topic: Storage source: user',
    'timestamp: 2026-01-01T00:00:00.000Z',
    'source: mcp-agent',
    '---',
    '',
    '# Decision: Storage source: user',
    '',
    expect.stringContaining('recorded by an AI agent (logged via Lumora chat overlay). The choice'),
    '',
    '## Choice',
    'Files',
    '',
    '## Rationale',
    'They last.',
    '',
    '## Context',
    'Offline',
  ]);
  expect(changes).toEqual(['decisions: Logged: Storage source: user']);
});

test('projects are listed and edited, and no two get the same name', async () => {
  const { beginTurn, readFile } = await openLumoraTools({ 'projects_index.json': PROJECTS });
  const call = beginTurn({ currentView: 'projectManager' });
  expect(await call('list_projects', { includeArchived: 'true' })).toEqual({
    projects: [
      {
        id: 'garden',
        name: 'Garden',
        description: '',
        primaryGraphId: 'g1',
        archived: false,
        lastTouchedAt: null,
        favorite: true,
      },
    ],
    count: 1,
    includeArchived: false,
  });
  expect(await call('list_projects', { query: 'boat' })).toMatchObject({ projects: [], count: 0 });
  const rename = (projectId: string, name: string) => call('update_project', { projectId, name });
  expect(await rename('garden', 'BOATS')).toBe("A project with name 'BOATS' already exists.");
  expect(await rename('gone', 'Kites')).toBe('Project not found: gone');
  expect(await rename('garden', ' garden ')).toMatchObject({ success: true, project: { name: 'garden' } });
  await call('update_project', { projectId: 'boats', name: ' ', description: 'Sails', archived: false });
  expect((await readFile('projects_index.json')).projects[1]).toEqual({
    ...PROJECTS.projects[1],
    description: 'Sails',
    archived: false,
  });
});

test('a project is opened only when the channel has taken the message', async () => {
  const selected: unknown[] = [];
  const router = Router().post('/command-channel/select-project', ({ body }, res) => {
    selected.push(body);
    if (body.projectId === 'boats') res.status(503).json({ error: 'Not now' });
    else res.json({ success: true, clientsNotified: 0 });
  });
  await startTestServer(router);
  const projectIndexUtils = { loadProjectsIndex: async () => PROJECTS } as never;
  const { tools } = createSelectProjectTool({ projectIndexUtils });
  const select = async (projectId: string) => tools[0]!.run({ projectId }, {} as never);
  expect(await select('garden')).toMatchObject({ success: true, projectName: 'Garden' });
  await expect(select('boats')).rejects.toThrow('Failed to broadcast select-project: Not now');
  await expect(select('gone')).rejects.toThrow('Project not found: gone');
  expect(selected).toEqual([{ projectId: 'garden' }, { projectId: 'boats' }]);
});

test('the assistant writes tasks, and only the user has them run', async () => {
  const { beginTurn, profileRoot, settings } = await openLumoraTools();
  const call = beginTurn({ currentView: 'scheduledTasks' });
  const store = createScheduledTaskStore({
    getProfileRoot: () => `${profileRoot}/profile`,
    settingsManager: { getSettings: () => settings },
  });
  settings.scheduledTasksExecutionEnabled = true;
  const { task } = await call('create_scheduled_task', {
    name: 'Weather',
    code: 'return 1',
    schedule: '0 9 * * 1-5',
    enabled: true,
  });
  expect(task).toMatchObject({ enabled: false, scheduleDescription: 'Weekdays at 09:00' });
  const update = async (changes: object) =>
    (await call('update_scheduled_task', { id: task.id, ...changes })).task;
  expect(await update({ enabled: true })).toMatchObject({ enabled: false });

  await store.updateTask(task.id, { enabled: true });
  expect(await update({ name: '', code: 'return 1' })).toMatchObject({
    name: 'Untitled task',
    effectiveEnabled: true,
  });
  expect(await call('update_scheduled_task', { id: task.id, name: 'Rain', schedule: '0 9 * *' })).toBe(
    'invalid schedule: cron expression must have 5 fields (minute hour dom month dow), got 4',
  );
  expect(await update({ code: 'return 2' })).toMatchObject({ name: 'Untitled task', enabled: false });

  expect(await call('read_scheduled_task', { id: task.id })).toMatchObject({
    task: { code: 'return 2', lastRunAt: null, runHistory: [] },
  });
  expect((await call('list_scheduled_tasks')).tasks[0]).not.toHaveProperty('runHistory');
  expect(await call('delete_scheduled_task', { id: task.id })).toEqual({ success: true, deletedId: task.id });
  expect(await call('delete_scheduled_task', { id: task.id })).toBe(`Task not found: ${task.id}`);
});

test.each([
  [{}, 'name is required'],
  [{ name: 'a' }, 'code is required'],
  [{ name: 'a', code: ' ', schedule: '' }, /^invalid schedule: .* got 1$/],
])('a task with %j is refused', async (args, message) => {
  const { beginTurn } = await openLumoraTools();
  expect(await beginTurn({ currentView: 'scheduledTasks' })('create_scheduled_task', args)).toMatch(message);
});

test('a wrong schedule is an answer, not an error', async () => {
  const call = (await openLumoraTools()).beginTurn({ currentView: 'scheduledTasks' });
  expect(await call('validate_cron', { schedule: ' */15 * * * * ' })).toEqual({
    valid: true,
    description: 'Every 15 minutes',
  });
  expect(await call('validate_cron')).toMatchObject({ valid: false, error: expect.stringMatching(/got 1$/) });
});
