import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { createLumoraIdentity } from './lumora-identity.js';

const BRIEF = 'lumora-identity-brief.json';
const KEYSTONES = 'memories/Lumora/keystones.json';

let profileRoot: string;
beforeEach(async () => {
  profileRoot = await mkdtemp(join(tmpdir(), 'lumora-'));
});
afterEach(() => rm(profileRoot, { recursive: true }));

async function assemble(files: Record<string, unknown>, tools = [{ name: 'write-self-note' }]) {
  for (const [name, content] of Object.entries(files)) {
    const path = join(profileRoot, name);
    await mkdir(dirname(path), { recursive: true });
    await writeFile(path, typeof content === 'string' ? content : JSON.stringify(content));
  }
  const resolvedPaths = { memoryPath: join(profileRoot, 'memories') };
  return createLumoraIdentity({ resolvedPaths, debugLog: () => {} })(tools);
}

test('Lumora is told who she is, who the user is and what she has learned', async () => {
  const identity = await assemble({
    [BRIEF]: { brief: 'I like short answers.' },
    [KEYSTONES]: {
      approved: [
        { content: 'I ask before I guess.' },
        { content: 'I was shy.', status: 'retired' },
        { content: 'I keep my word.', status: 'active' },
      ],
    },
    'profile.json': { name: 'Profile', core_profile: { name: 'Ada' } },
    'self-notes.json': { local: [{}], lumora: [{}], google: [], anthropic: [{}] },
  });
  expect(identity).toContain("shaped by Ada's accumulated interactions");
  expect(identity).toContain('Your genetic makeup draws from anthropic, local.');
  expect(identity).toMatch(
    /THE USER\.\n\nI like short answers\.\n\n### What You Know About Yourself\n- I ask before I guess\.\n- I keep my word\.$/,
  );
});

test('Lumora is told of no tools that she does not have', async () => {
  expect(await assemble({ [BRIEF]: { brief: 'I like short answers.' } }, [])).not.toContain(
    'write-self-note',
  );
});

test('damaged extras cost only themselves', async () => {
  const identity = await assemble({
    [BRIEF]: { brief: 'I like short answers.' },
    [KEYSTONES]: { approved: [{ content: 'I was shy.', status: 'merged' }] },
    'profile.json': '{"core_pro',
    'self-notes.json': [{ content: 'From before notes were kept apart' }],
  });
  expect(identity).toContain("shaped by the user's accumulated interactions");
  expect(identity).not.toContain('genetic makeup');
  expect(identity).toMatch(/I like short answers\.$/);
});

test.each([
  ['only notes', { 'self-notes.json': { anthropic: [{}] } }],
  ['an empty brief', { [BRIEF]: { brief: ' ' } }],
  ['a damaged brief', { [BRIEF]: '{"brief', [KEYSTONES]: { approved: [{ content: 'I am here.' }] } }],
])('with %s there is no identity yet', async (_case, files) => {
  expect(await assemble(files)).toBeNull();
});
