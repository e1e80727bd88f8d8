import { open, readdir, readFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { startTestServer } from '../server/test-server.js';
import { renameAsOnWindows } from './rename-as-on-windows.js';

const server = await startTestServer();
const inProfile = (path: string) => join(server.profileDir, path);
renameAsOnWindows();

type Save = {
  file: string;
  route: string;
  /** The body of a request that has this word saved. */
  change: (word: string) => object;
  /** Of what is replaced as a whole, the last version stays. */
  isWhole?: boolean;
};

/** What people change all day. */
const SAVES: Record<string, Save> = {
  'to-dos': { file: inProfile('todos.json'), route: '/todos', change: (text) => ({ text }) },
  ideas: { file: inProfile('ideas.json'), route: '/ideas', change: (summary) => ({ summary }) },
  settings: {
    file: server.host.settings.getSettingsPath(),
    route: '/settings',
    change: (word) => ({ models: { [word === 'Boat' ? 'openai' : 'google']: word } }),
  },
  keystones: {
    file: inProfile('memories/Keystone/keystone_index.json'),
    route: '/keystone2/propose',
    change: (content) => ({ content }),
  },
  'the profile': {
    file: inProfile('profile/kestrelbAY-profile.json'),
    route: '/profile',
    change: (name) => ({ kestrelbAY_profile: { identity: { name } } }),
    isWhole: true,
  },
  'a canvas': {
    file: inProfile('memories/Kestrelbay/source/trip.json'),
    route: '/persist-graph',
    change: (text) => ({
      graphId: 'trip',
      graph: { nodes: [{ id: 'a', position: { x: 0, y: 0 }, data: { text } }], edges: [] },
    }),
    isWhole: true,
  },
};

test.each(Object.entries(SAVES))(
  'while %s are saved to a file that a virus scanner holds, nobody waits and nothing is lost',
  async (_name, { file, route, change, isWhole }) => {
    expect(await server.post(route, change('Tea'))).toMatchObject({ status: 200 });
    const scanner = await open(file);
    const saved = Promise.all(['Boat', 'Ferry'].map((word) => server.post(route, change(word))));
    const hasBegun = async () => (await readdir(dirname(file))).some((name) => name.includes('.tmp'));
    await vi.waitFor(async () => expect(await hasBegun()).toBe(true));
    // A server that stands still could not let go of the file either, and the save would fail.
    expect(await server.get('/health')).toMatchObject({ status: 200 });
    await scanner.close();
    expect(await saved).toMatchObject([{ status: 200 }, { status: 200 }]);
    const content = await readFile(file, 'utf8');
    const kept = ['Boat', 'Ferry'].filter((word) => content.includes(word));
    expect(kept).toHaveLength(isWhole ? 1 : 2);
  },
);
