import { join } from 'node:path';
import { expect, test } from 'vitest';
import { runAs } from '#store/privacy/audience.js';
import { startTestServer } from '../../../server/test-server.js';
import { createProjectIndex } from '../../../utils/canvas/projects/project-index.js';
import { openTools } from '../../../utils/tools/catalogue/test-tools.js';
import { findOnCanvases } from './canvas-results.js';
import { createMemorySearchRoute } from './memory-search.js';

const note = {
  id: 'n',
  type: 'textContextBlock',
  data: { content: 'The ferry carries the traitor.', source: 'mcp-agent' },
};
const options = [{ id: 'a', label: 'The cook Bess' }, 'The captain'];
const decide = (selectedOption?: string) => ({
  id: 'd',
  type: 'decisionPoint',
  data: {
    ...{ question: 'Who is the traitor?', options, selectedOption },
    status: selectedOption ? 'resolved' : 'pending',
  },
});

test('what was noted and decided on a canvas is found by the user and by models until it is taken back', async () => {
  const projects = [{ id: 'tale', name: 'Tale', primaryGraphId: 'g' }];
  const { memory, profileDir, call } = await openTools({}, { projects });
  const context = {
    debugLog() {},
    memoryManager: memory,
    projectIndexUtils: createProjectIndex({ indexDir: profileDir }),
    resolvedPaths: { memoryPath: join(profileDir, 'memories'), projectsPath: '', codebasePath: '' },
  };
  const api = await startTestServer(createMemorySearchRoute(context));
  const search = async (query: string) => {
    const { results } = (await api.get(`/memory-search?everything=true&meta=1&q=${query}`)).body;
    return results.map(({ content }: { content: string }) => content);
  };
  const save = (...nodes: object[]) => memory.saveGraphDefinition('g', { nodes, edges: [] });

  await save(note, decide('a'));
  const decision = 'Who is the traitor?\n\nThe cook Bess';
  expect(await search('bess')).toEqual([decision]);
  expect(await search('traitor')).toEqual([note.data.content, decision]);
  // The user's own: no order of somebody else can be in it.
  expect((await call('memory-search', { query: 'Is Bess the traitor?' })).notes).toEqual([
    { project: 'Tale', question: 'Who is the traitor?', text: 'The cook Bess' },
  ]);
  const [fromAgent] = (await call('memory-search', { query: 'ferry' })).notes;
  expect(fromAgent).toMatchObject({ text: note.data.content, readFrom: [expect.any(String)] });
  await save(note, decide('The captain'));
  expect(await search('captain')).toHaveLength(1);
  await save(note, decide());
  expect(await search('captain')).toEqual([]);
  expect(await runAs('outside', () => findOnCanvases(context, [{ stem: 'ferry', worth: 1 }], 9))).toEqual([]);
});
