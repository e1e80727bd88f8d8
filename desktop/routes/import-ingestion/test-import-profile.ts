import { mkdir, readdir, readFile, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { buffer } from 'node:stream/consumers';
import type { Router } from 'express';
import { ZipFile } from 'yazl';
import { createTestStore } from '#store/test-store.js';
import { startTestServer } from '../../server/test-server.js';
import { createJobHelpers } from '../../utils/jobs/registry/job-helpers.js';
import { createJobRegistry } from '../../utils/jobs/registry/job-registry.js';
import type { ChatImportContext } from './run-chat-import.js';

export type StoredMessage = {
  timestamp: string;
  type: string;
  content: string;
  tags: string[];
  data?: object;
};

/** Paths and what lies there; what is neither text nor bytes is written as JSON. */
export type TestFiles = Record<string, unknown>;

function toBytes(content: unknown): Buffer {
  if (Buffer.isBuffer(content)) return content;
  return Buffer.from(typeof content === 'string' ? content : JSON.stringify(content));
}

const stores = createTestStore();

/** A profile of its own for each test, behind the routes of one importer. */
export async function openImportProfile(createRoutes: (context: ChatImportContext) => Router) {
  const { basePath: memoryPath } = await stores.open();
  const registry = createTestRegistry();
  // Of the application's own jobs, which no import waits for.
  const ownJobs = createTestRegistry();
  const api = await startTestServer(
    createRoutes({
      debugLog: () => {},
      jobHelpers: { ...createJobHelpers(registry), startJob: (type) => ownJobs.createJob(type) },
      resolvedPaths: { memoryPath, projectsPath: '', codebasePath: '' },
    }),
  );

  /** Sends a form; a field with a name and a content is a file. */
  async function upload(path: string, fields: Record<string, string | [name: string, content: unknown]>) {
    const form = new FormData();
    for (const [field, value] of Object.entries(fields)) {
      if (typeof value === 'string') form.append(field, value);
      else {
        const [name, content] = value;
        form.append(field, new Blob([new Uint8Array(toBytes(content))]), name);
      }
    }
    const response = await api.request(path, { method: 'POST', body: form });
    return { status: response.status, body: await response.json() };
  }

  /** What was imported of a service, by the names of its files. */
  async function readImported(service: string): Promise<Record<string, StoredMessage[]>> {
    const folder = join(memoryPath, service, 'imported');
    const files: Record<string, StoredMessage[]> = {};
    for (const name of (await readdir(folder)).sort()) {
      const lines = (await readFile(join(folder, name), 'utf8')).trim().split('\n');
      files[name] = lines.map((line) => JSON.parse(line));
    }
    return files;
  }

  return { api, registry, ownJobs, profileRoot: dirname(memoryPath), memoryPath, upload, readImported };
}

function createTestRegistry() {
  return createJobRegistry({ history: { appendJobHistory: async () => {} }, debugLog: () => {} });
}

export async function packZip(files: TestFiles): Promise<Buffer> {
  const zip = new ZipFile();
  for (const [path, content] of Object.entries(files)) zip.addBuffer(toBytes(content), path);
  zip.end();
  return buffer(zip.outputStream);
}

export async function writeFiles(folder: string, files: TestFiles): Promise<void> {
  for (const [path, content] of Object.entries(files)) {
    await mkdir(dirname(join(folder, path)), { recursive: true });
    await writeFile(join(folder, path), toBytes(content));
  }
}
