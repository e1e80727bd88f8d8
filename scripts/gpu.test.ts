/*
 * Compares the versions locked for the graphics card packages with that of the installed
 * `node-llama-cpp`.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';

test('graphics cards get the builds of the very engine that is installed, which takes no others', () => {
  const engine = readJson('../node_modules/node-llama-cpp/package.json');
  const { packages } = readJson('gpu/package-lock.json');
  const versions = Object.entries<{ version: string }>(packages)
    .filter(([path]) => path)
    .map(([, { version }]) => version);
  // Comparing with six copies also fixes the number of packages: one more or one fewer fails, even
  // with the right version.
  expect(versions).toEqual(Array(6).fill(engine.version));
});

function readJson(path: string) {
  return JSON.parse(readFileSync(new URL(path, import.meta.url), 'utf8'));
}
