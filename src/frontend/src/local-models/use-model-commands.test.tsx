/*
 * Checks that a refusal by the server ends in one error toast per command and no success toast.
 * Every request gets the same 409 answer, and each confirmation is accepted at once.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test, vi } from 'vitest';
import { useToasts } from '#lib/window/toast.js';
import { useModelCommands } from './use-model-commands.js';

let commands: ReturnType<typeof useModelCommands>;

/**
 * Hooks run only while a component renders, so this one hands the commands out to the test.
 */
function Screen() {
  commands = useModelCommands();
  return null;
}

test('a refused command is told, and nothing looks done', async () => {
  vi.stubGlobal('fetch', async () => Response.json({ error: 'The model is answering' }, { status: 409 }));
  vi.stubGlobal('window', new EventTarget());
  window.addEventListener('kestrelbay:confirm', (question) => (question as CustomEvent).detail.onConfirm());
  renderToStaticMarkup(<Screen />);

  await commands.unload();
  await commands.prefer('tiny.gguf');
  commands.remove('tiny.gguf');
  // `remove` starts its request without handing back a promise for it, so the test waits for the
  // third toast instead.
  await vi.waitUntil(() => useToasts.getState().length === 3);
  expect(useToasts.getState()).toMatchObject([
    { type: 'error', message: 'The model was not unloaded: The model is answering' },
    { type: 'error', message: 'Failed to set Lumora model: The model is answering' },
    { type: 'error', message: 'tiny.gguf was not deleted: The model is answering' },
  ]);
});
