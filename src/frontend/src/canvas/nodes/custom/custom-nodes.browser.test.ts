import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import { startTestServer } from '../../../../../../desktop/server/test-server.js';
import { openInterface } from '../../../../../../desktop/testing/browser.js';

const ROOT = join(import.meta.dirname, '../../../../../..');
const server = await startTestServer();

async function addNode(id: string, manifest: object, component?: string): Promise<void> {
  const folder = join(server.profileDir, 'custom-nodes', id);
  await mkdir(folder, { recursive: true });
  await writeFile(join(folder, 'node.json'), JSON.stringify(manifest));
  if (component) await writeFile(join(folder, 'NodeComponent.tsx'), component);
}
