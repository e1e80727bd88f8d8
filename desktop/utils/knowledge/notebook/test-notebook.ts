import { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { createProfileRegistry } from '../../system/profiles/profile-registry.js';
import { createTestProfiles } from '../../system/profiles/test-profiles.js';
import { createNotebookManager } from './notebook-manager.js';

const removals: (() => void)[] = [];
// Registered while the test file loads, because a hook that a running test registers would never run.
afterAll(() => {
  for (const remove of removals) remove();
});

/** Notebooks in a temporary folder, of the active profile `anna`, whose name is "Anna Berg", and of `ben`. */
export function createTestNotebook() {
  const profiles = createTestProfiles();
  mkdirSync(profiles.profilesRoot);
  removals.push(profiles.remove);
  for (const [id, name] of Object.entries({ anna: 'Anna Berg', ben: 'Ben' })) {
    mkdirSync(join(profiles.profilesRoot, id));
    writeFileSync(join(profiles.profilesRoot, id, 'profile.json'), JSON.stringify({ name }));
  }
  const profileDir = join(profiles.profilesRoot, 'anna');
  const folder = join(profileDir, 'notebooks');
  let clock = createTestClock();

  /** As the application does at each start. Time stands still for those opened before. */
  function open(newId?: () => string) {
    clock = createTestClock();
    return createNotebookManager({
      runtimeProfileRegistry: createProfileRegistry({ profilesRoot: profiles.profilesRoot }),
      getActiveDataRoot: () => profileDir,
      clock,
      newId,
    });
  }

  function write(name: string, content: unknown): void {
    mkdirSync(join(folder, 'content'), { recursive: true });
    writeFileSync(join(folder, name), typeof content === 'string' ? content : JSON.stringify(content));
  }

  return {
    folder,
    advance: (byMs: number) => clock.advance(byMs),
    open,
    write,
    read: (name: string) => readFileSync(join(folder, name), 'utf8'),
    list: () => readdirSync(folder).sort(),
    listTexts: () => readdirSync(join(folder, 'content')).filter((name) => name.endsWith('.html')),
    listVersions: () => readdirSync(join(folder, 'versions')),
    remove: (name: string) => rmSync(join(folder, name)),
  };
}

/** A record as `pages.json` holds it. */
export function pageRecord(id: string, place: { domain?: string; subdomain?: string; path?: string[] } = {}) {
  const time = '2025-03-01T10:00:00.000Z';
  const breadcrumb = { identity: 'anna', domain: 'Boats', ...place };
  return { id, title: `Page ${id}`, breadcrumb, createdAt: time, updatedAt: time };
}
