import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test, vi } from 'vitest';
import { useModelCommands } from './use-model-commands.js';

let commands: ReturnType<typeof useModelCommands>;

function Screen(options: Parameters<typeof useModelCommands>[0]) {
  commands = useModelCommands(options);
  return null;
}

test('a refused command is told, and nothing looks done', async () => {
  vi.stubGlobal('fetch', async () => Response.json({ error: 'The model is answering' }, { status: 409 }));
  vi.stubGlobal('window', new EventTarget());
  window.addEventListener('kestrelbay:confirm', (question) => (question as CustomEvent).detail.onConfirm());
  const told: string[] = [];
  const show = vi.fn();
  const notify = (type: string, message: string) => told.push(`${type}: ${message}`);
  renderToStaticMarkup(<Screen refresh={async () => {}} show={show} notify={notify} />);

  await commands.unload();
  await commands.prefer('tiny.gguf');
  commands.remove('tiny.gguf');
  await vi.waitUntil(() => told.length === 3);
  expect(told).toEqual([
    'error: The model is answering',
    'error: Failed to set Lumora model: The model is answering',
    'error: The model is answering',
  ]);
  expect(show).not.toHaveBeenCalled();
});
