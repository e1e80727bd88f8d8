import { randomUUID } from 'node:crypto';
import { setTimeout as delay } from 'node:timers/promises';
import { z } from 'zod';
import { waitUntil } from './wait-until.js';

const CANVAS_PATIENCE_MS = 10_000;
const VIEW_PATIENCE_MS = 4000;
const ANSWER_PATIENCE_MS = 1000;

/** The window waits until they pause, but not for long. */
const BUSY = 'The user may be writing at the moment.';
/** Else an assistant would go on opening the screen, as the canvas tools tell it to. */
const NO_CANVAS =
  'The screen shows no canvas: open one with kestrelbay_select_project. Where there is no project yet, the user has to create the first one.';

/** What the user's window shows. */
export function createWindowTools(application) {
  /** The canvas takes a moment to open, and whoever has asked for it wants to work on it next. */
  const waitForCanvas = () => waitUntil(isCanvasReady, CANVAS_PATIENCE_MS);

  async function isCanvasReady() {
    return (await application.get('/api/command-channel/status')).ready;
  }

  /** Whoever has chosen a project goes on with its canvas. One that is still loading hears no command. */
  async function isOnCanvas(projectId) {
    // Else the user would find a command in the log that has failed.
    if (!(await isCanvasReady())) return false;
    const command = { commandId: randomUUID(), action: 'get-graph-state', params: {} };
    const answer = await Promise.race([
      application.post('/api/command-channel/execute', command).catch(() => null),
      delay(ANSWER_PATIENCE_MS),
    ]);
    return answer?.result?.projectId === projectId;
  }

  async function isShown(view) {
    const { currentView } = await application.get('/api/command-channel/current-view');
    return currentView === (view === 'memory' ? 'context' : view);
  }

  /** Assistants know projects by their names; ids stand nowhere in sight. */
  async function findProject(nameOrId) {
    const projects = await application.get('/api/projects/list');
    const isNamed = ({ id, name }) => id === nameOrId || name.toLowerCase() === nameOrId.toLowerCase();
    const project = projects.find(isNamed);
    if (project) return project;
    const names = projects.map(({ id, name }) => `${name} (${id})`).join(', ');
    throw new Error(`There is no project "${nameOrId}". There are: ${names || 'none yet'}`);
  }

  return [
    {
      name: 'kestrelbay_current_view',
      description: 'Tells which screen the user is looking at, and whether a canvas is open to work on.',
      run: () => application.get('/api/command-channel/current-view'),
    },
    {
      name: 'kestrelbay_switch_view',
      description:
        'Takes the user\'s window to another screen. The canvas tools need the screen "flows". The user sees the change at once, so do it only for what they have asked.',
      inputSchema: {
        view: z
          .string()
          .min(1)
          .describe(
            'Such as flows, home, notebook, projectManager, context, keystones, timeline or settings',
          ),
        subView: z.enum(['flows', 'chat']).optional().describe('How "flows" shows its graph'),
      },
      effect: 'adds',
      async run({ view, subView }) {
        let answer;
        const isOpen = await waitUntil(async () => {
          // Told again, since a window that is between two screens hears nothing.
          answer = await application.post('/api/command-channel/switch-view', { view, subView });
          // What the last window has shown before it was closed is still known.
          return answer.clientsNotified > 0 && isShown(view);
        }, VIEW_PATIENCE_MS);
        if (!isOpen) {
          const hasWindow = answer.clientsNotified > 0;
          throw new Error(hasWindow ? `"${view}" did not open. ${BUSY}` : 'Kestrelbay has no open window');
        }
        if (view !== 'flows' || subView === 'chat') return answer;
        const isCanvasOpen = await waitForCanvas();
        return { ...answer, isCanvasOpen, ...(!isCanvasOpen && { hint: NO_CANVAS }) };
      },
    },
    {
      name: 'kestrelbay_select_project',
      description: "Opens a project's canvas in the user's window.",
      inputSchema: { projectId: z.string().min(1).describe('Its id or its name') },
      effect: 'adds',
      async run({ projectId }) {
        const { id } = await findProject(projectId);
        const answer = await application.post('/api/command-channel/select-project', { projectId: id });
        if (answer.clientsNotified === 0) throw new Error('Kestrelbay has no open window');
        const isCanvasOpen = await waitUntil(() => isOnCanvas(id), CANVAS_PATIENCE_MS);
        return { ...answer, isCanvasOpen, ...(!isCanvasOpen && { hint: BUSY }) };
      },
    },
  ];
}
