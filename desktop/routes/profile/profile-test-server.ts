/*
 * Starts a test server with the profile routes over a freshly opened memory store and settings
 * that live in one plain object. Requests go through the returned `api`, while `readProfile` and
 * `writeProfile` reach the same JSON file directly, so a test can prepare or check what is stored
 * without a route. Whatever a caller passes beyond the named options replaces the matching part of
 * the routes' context.
 */
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { createTestStore } from '#store/test-store.js';
import { startTestServer } from '../../server/test-server.js';
import type { SettingsValues } from '../../settings/settings.js';
import type { FakeProvider } from '../../testing/fake-provider.js';
import { createProjectIndex } from '../../utils/canvas/projects/project-index.js';
import { createTestErrands } from '../../utils/jobs/errands/test-errands.js';
import * as keystoneIndexUtils from '../../utils/knowledge/keystones/keystone-index.js';
import { createTestWriter } from '../../utils/models/model-policy/test-writer.js';
import { createProfileRoutes } from './index.js';
import type { ProfileRoutesContext } from './profile-routes-context.js';

type Options = Partial<ProfileRoutesContext> & {
  provider?: FakeProvider;
  settings?: Partial<SettingsValues>;
  /** What the local model writes; without it, there is none. */
  writeLocally?: (prompt: string) => string | null;
};

const store = createTestStore();

/** All routes of the profile over a new memory store, with the providers' stand-in. */
export async function startProfileServer({
  provider,
  settings = {},
  writeLocally,
  ...context
}: Options = {}) {
  const { memory, basePath } = await store.open();
  const profileDir = join(dirname(basePath), 'profile');
  const projects = createProjectIndex({ indexDir: dirname(basePath) });
  const getSettings = () => settings as SettingsValues;
  // Changes go into the very object the caller passed as `settings`, so a test sees them there and
  // the next `getSettings` returns them.
  const changeSettings = async (change: (stored: SettingsValues) => Partial<SettingsValues>) =>
    Object.assign(getSettings(), change(getSettings()));
  const saveSettings = (changes: Partial<SettingsValues>) => changeSettings(() => changes);
  const { writeText, usage } = createTestWriter({
    getSettings,
    baseUrls: provider?.baseUrls,
    async tryRoutedLocal({ userMessage }) {
      const text = writeLocally?.(userMessage);
      // An empty text counts as no answer, just like a missing `writeLocally`: both give null.
      return text ? { text, isTruncated: false } : null;
    },
  });
  // `context` is spread last and so wins over the defaults. `profileFile` still follows
  // `profileDir`, even if a test passes its own `getProfileDir`.
  const api = await startTestServer(
    createProfileRoutes({
      debugLog: () => {},
      errands: createTestErrands(),
      getProfileDir: () => profileDir,
      memoryManager: memory,
      keystoneIndexUtils,
      getKeystoneBaseDir: () => basePath,
      writeText,
      settingsManager: { getSettings, readSettings: getSettings, saveSettings, changeSettings },
      projectIndexUtils: projects,
      KESTRELBAY_ROOT: dirname(basePath),
      desktopApp: { userDataDir: profileDir, version: '1.2.3' },
      ...context,
    }),
  );
  const profileFile = join(profileDir, 'kestrelbAY-profile.json');
  return {
    api,
    memory,
    projects,
    usage,
    profileFile,
    keystoneDir: basePath,
    readProfile: async () => JSON.parse(await readFile(profileFile, 'utf8')).kestrelbAY_profile,
    async writeProfile(profile: unknown, others = {}) {
      // The folder may not exist before the first save, and `writeFile` would not create it.
      await mkdir(profileDir, { recursive: true });
      await writeFile(profileFile, JSON.stringify({ ...others, kestrelbAY_profile: profile }));
    },
  };
}
