import { setTimeout as delay } from 'node:timers/promises';
import { z } from 'zod';

const CANVAS_PATIENCE_MS = 10_000;
const CHECK_EVERY_MS = 200;

/** What the user's window shows. */
export function createWindowTools(application) {
  /** The canvas takes a moment to open, and whoever has asked for it wants to work on it next. */
  async function waitForCanvas() {
    const lastCheckMs = Date.now() + CANVAS_PATIENCE_MS;
    while (Date.now() < lastCheckMs) {
      const { ready } = await application.get('/api/command-channel/status');
      if (ready) return true;
      await delay(CHECK_EVERY_MS);
    }
    return false;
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
      writes: true,
      async run({ view, subView }) {
        const answer = await application.post('/api/command-channel/switch-view', { view, subView });
        const needsCanvas = view === 'flows' && subView !== 'chat' && answer.clientsNotified > 0;
        return needsCanvas ? { ...answer, isCanvasOpen: await waitForCanvas() } : answer;
      },
    },
    {
      name: 'kestrelbay_select_project',
      description: "Opens a project's canvas in the user's window.",
      inputSchema: { projectId: z.string().min(1) },
      writes: true,
      run: (project) => application.post('/api/command-channel/select-project', project),
    },
  ];
}
