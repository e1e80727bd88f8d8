import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { dirname } from 'node:path';
import express from 'express';
import { createNotebookRoutes } from '../../routes/notebook/index.js';
import { createNotebookManager } from '../../utils/knowledge/notebook/notebook-manager.js';
import { createProfileRegistry } from '../../utils/system/profiles/profile-registry.js';
import { averageMs, type Measure } from './measures.js';

/** A notebook of 70,000 pages, over the routes that its screen uses. */
export async function measureNotebook(memoryPath: string): Promise<Measure[]> {
  const profileDir = dirname(memoryPath);
  const notebookManager = createNotebookManager({
    runtimeProfileRegistry: createProfileRegistry({ profilesRoot: dirname(profileDir) }),
    getActiveDataRoot: () => profileDir,
  });
  const app = express().use(express.json(), createNotebookRoutes({ notebookManager, recordChange() {} }));
  const server = app.listen(0, '127.0.0.1');
  await once(server, 'listening');
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/notebook`;
  const load = async (path: string) => (await fetch(`${url}${path}`)).text();
  const createPage = async (run: number) => {
    const page = { profileId: 'bench', domain: 'Notebook 1', title: `Page ${run}`, content: '<p>Tea</p>' };
    const headers = { 'content-type': 'application/json' };
    await (await fetch(`${url}/pages`, { method: 'POST', headers, body: JSON.stringify(page) })).text();
  };

  // The application does so at its start.
  await notebookManager.listDomains('bench');
  const tree = await averageMs(10, async () => {
    await load('/tree?profileId=bench');
    await load('/tree/pages?profileId=bench&domain=Notebook%201&subdomain=Section%201&limit=200');
  });
  const creating = await averageMs(50, createPage);
  server.close();
  return [
    { name: 'tree of a large notebook', value: tree, unit: 'ms', target: 300 },
    { name: 'new page in a large notebook', value: creating, unit: 'ms', target: 20 },
  ];
}
