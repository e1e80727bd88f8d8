import { mkdtempSync, rmSync, symlinkSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { buildInto, ROOT } from './setup.js';

/**
 * Builds the present sources before the tests that drive them, into a folder that serves this run alone: no other run,
 * build or start of the application gets in its way.
 *
 * @param {import('vitest/node').TestProject} project
 */
export function setup(project) {
  // With a blank, like most people's folders.
  const folder = mkdtempSync(join(tmpdir(), 'kestrelbay built '));
  process.on('exit', () => rmSync(folder, { recursive: true, force: true }));
  // What the application needs beside its build: its data files and packages.
  for (const name of ['desktop', 'node_modules'])
    symlinkSync(join(ROOT, name), join(folder, name), 'junction');
  const build = () => buildInto(join(folder, 'dist'));
  build();
  // While Vitest watches, the sources change between two runs.
  project.onTestsRerun(build);
  process.env.BUILT_APPLICATION = folder;
}
