import { expect, test, vi } from 'vitest';
import type { NodeData } from '#shared/graph/graph-records.js';
import { toggleBypass } from '../../chrome/node-menu/node-actions.js';
import { createTestCanvas } from '../../controller/test-canvas.js';
import { deleteNodes } from '../../controller/user-changes.js';
import { takeBackLast } from '../../controller/way-back.js';
import { buildChatHistory } from '../build-chat-history.js';
import { isLeftOut } from './left-out.js';

/** Two messages follow one conversation, and a memo of its beginning leads to the first of them only. */
function openBranches() {
  const node = (id: string, type: string, data: NodeData) => ({ id, type, data, position: { x: 0, y: 0 } });
  const sent = { interactionState: 'sent' };
  const nodes = [
    node('old', 'gptInput', { ...sent, userMessage: 'Old', bypassed: true }),
    node('secret', 'gptInput', { ...sent, userMessage: 'Secret', bypassed: true }),
    node('new', 'gptInput', { ...sent, userMessage: 'New' }),
    node('memo', 'memo', {
      label: 'Memo',
      content: 'Short',
      replacesNodes: ['old'],
      keptRecentNodes: ['new'],
    }),
    node('here', 'gptInput', {}),
    node('there', 'gptInput', {}),
  ];
  const edges = ['old-secret', 'secret-new', 'new-here', 'new-there', 'memo-here'].map((id) => {
    const [source, target] = id.split('-') as [string, string];
    return { id, source, target };
  });
  const { canvas } = createTestCanvas({ nodes, edges });
  const hear = async (id: string) => {
    const [message] = await buildChatHistory(canvas, canvas.getNode(id)!, 'Go on');
    return String(message!.content).match(/Old|Secret|New|Short/g);
  };
  return { canvas, hear };
}

test('a memo speaks for its turns only where it leads, and for as long as it is there', async () => {
  vi.spyOn(console, 'log').mockReturnValue();
  const { canvas, hear } = openBranches();
  expect(await hear('here')).toEqual(['Short', 'New']);
  expect(await hear('there')).toEqual(['Old', 'New']);
  deleteNodes(canvas, ['memo']);
  expect(canvas.getNode('old')!.data.bypassed).toBe(false);
  expect(await hear('here')).toEqual(['Old', 'New']);
  takeBackLast(canvas);
  expect(await hear('here')).toEqual(['Short', 'New']);
});

test('a turn that the user has bypassed is told nowhere, though there is a memo of it', async () => {
  vi.spyOn(console, 'log').mockReturnValue();
  const { canvas, hear } = openBranches();
  toggleBypass(canvas, 'old');
  expect(await hear('there')).toEqual(['New']);
  deleteNodes(canvas, ['memo']);
  expect(await hear('there')).toEqual(['New']);
  toggleBypass(canvas, 'old');
  expect(await hear('there')).toEqual(['Old', 'New']);
});

test('a turn of a memo looks bypassed once no message will tell it any more', () => {
  const { canvas } = openBranches();
  const findLeftOut = () =>
    canvas
      .getNodes()
      .filter((node) => isLeftOut(canvas, node))
      .map(({ id }) => id);
  expect(findLeftOut()).toEqual(['secret']);
  canvas.updateNodeData('there', { interactionState: 'processing' });
  expect(findLeftOut()).toEqual(['secret']);
  deleteNodes(canvas, ['there']);
  expect(findLeftOut()).toEqual(['old', 'secret']);
});
