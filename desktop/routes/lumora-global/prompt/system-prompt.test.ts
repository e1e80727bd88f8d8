import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import * as keystoneIndexUtils from '../../../utils/knowledge/keystones/keystone-index.js';
import { createSystemPrompt } from './system-prompt.js';

let profileRoot: string;
beforeEach(async () => {
  profileRoot = await mkdtemp(join(tmpdir(), 'prompt-'));
});
afterEach(() => rm(profileRoot, { recursive: true }));

async function write(currentView: string | undefined, tools: string[], files: Record<string, unknown> = {}) {
  for (const [name, content] of Object.entries(files)) {
    const path = join(profileRoot, name);
    await mkdir(dirname(path), { recursive: true });
    await writeFile(path, typeof content === 'string' ? content : JSON.stringify(content));
  }
  const resolvedPaths = { memoryPath: join(profileRoot, 'memories') };
  const buildSystemPrompt = createSystemPrompt({
    resolvedPaths,
    keystoneIndexUtils,
    getKeystoneBaseDir: () => resolvedPaths.memoryPath,
    debugLog: () => {},
    lumoraTools: { toolPlaces: ['Flows'] },
  });
  return buildSystemPrompt({ currentView, tools: tools.map((name) => ({ name })) });
}

test('Lumora knows who she is, as far as her files can be read', async () => {
  const prompt = await write('home', [], {
    'lumora-identity-brief.json': '{"brief": "I li',
    'memories/Lumora/keystones.json': {
      approved: [{ content: 'I ask first.' }, { content: 'I was shy.', status: 'merged' }],
    },
    'profile.json': { core_profile: { name: 'Ada' } },
    'self-notes.json': { anthropic: [], openai: [{}], local: [{}], lumora: [{}] },
  });
  expect(prompt).toContain("formed by Ada's accumulated interactions");
  expect(prompt).toContain('draws from openai, local.');
  expect(prompt).toContain('\n\n### What You Know About Yourself\n- I ask first.\n\n');
  expect(await write('home', [], { 'memories/Lumora/keystones.json': {} })).toContain('You are Lumora, the');
});

test('she knows what the user has approved, as every conversation does', async () => {
  const approved = [
    { id: 'k1', content: 'I am allergic to nuts', category: 'identity', status: 'active' },
    { id: 'k2', content: 'I live in Rome', category: 'identity', status: 'superseded' },
  ];
  const prompt = await write('home', [], { 'memories/Keystone/keystone_index.json': { approved } });
  expect(prompt).toContain('### What You Know About the User\n#### Identity\n- I am allergic to nuts\n\n');
});

test('she is told of the screen, and only of tools that she has', async () => {
  const tools = ['read_bio', 'kestrelbay_help_search', 'search_global_chats'];
  const prompt = await write('bio', tools);
  expect(prompt).toMatch(/\n### Current View\nThe user is on \*\*Bio\*\*: .*\n### Bio editing surface\n/s);
  expect(prompt).toContain('kestrelbay_help_search');
  expect(prompt).toContain('**6. If it should be bedrock, offer to make it a keystone.**');
  const bare = await write('bio', []);
  expect(bare).not.toContain('### Bio editing surface');
  expect(bare).not.toContain('kestrelbay_help_search');
  expect(await write('flows', ['list_canvas_nodes', 'add_orchestrator_input'])).toMatch(
    /### Canvas orchestration \(Flows\)\n.*\n\n### Structured tools beat screenshots\n/s,
  );
});

test.each([
  ['news', 'news'],
  ['constructor', 'constructor'],
  [undefined, 'unknown'],
])('the screen %j is named without a description', async (view, name) => {
  expect(await write(view, [])).toContain(`The user is on the view \`${name}\` (no description catalogued`);
});
