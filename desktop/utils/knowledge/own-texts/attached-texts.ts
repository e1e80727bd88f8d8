import { randomUUID } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { basename } from 'node:path';
import { resolveWithinRoot } from '#base/paths/path-policy.js';
import { listNamedNodes, type ProjectNode } from '../../canvas/projects/named-nodes.js';
import { createProjectWorkspaces } from '../../canvas/projects/project-workspaces.js';
import { readDocumentText } from '../../imports/documents/document-text.js';
import { createKnownFiles } from '../../system/file-surveys/known-files.js';
import { joinTexts, type ShelfFile } from './text-shelf.js';

type Places = Parameters<typeof listNamedNodes>[0] & { projectsPath: string };

/** Lists the documents that went along with messages. */
export function createAttachedTexts(places: Places) {
  const { resolveProjectWorkspace } = createProjectWorkspaces(places);
  const readKnown = createKnownFiles((paths) => Promise.all(paths.map(readText)));

  async function locate({ project, filePath = '' }: ProjectNode): Promise<string | null> {
    const workspace = await resolveProjectWorkspace(project);
    // An agent may have written any path into a node.
    const file = workspace.ok ? resolveWithinRoot(workspace.path, filePath) : workspace;
    return file.ok ? file.path : null;
  }

  return async function* listAttachedTexts(): AsyncGenerator<ShelfFile> {
    for (const node of await listNamedNodes(places)) {
      const path = node.filePath && (await locate(node));
      if (!path) continue;
      // One after the other: each may be a book, and what is read by now can be found.
      const [known] = await readKnown([path]);
      const { nodeId, graphId, project, name } = node;
      const about = {
        id: `attached_${graphId}_${nodeId}`,
        type: 'attached_file',
        tags: ['source:kestrelbay', `project:${project.id}`],
        data: { title: name, nodeId },
      };
      yield {
        key: `${known!.key} ${graphId} ${nodeId}`,
        texts: [{ text: joinTexts(name, known!.text), about }],
      };
    }
  };
}

/** Of a picture, or a file that cannot be read, only the name is known. */
async function readText(path: string): Promise<{ key: string; text: string }> {
  const text = await readFile(path)
    .then((bytes) => readDocumentText(bytes, basename(path)))
    .catch(() => null);
  return { key: randomUUID(), text: text ?? '' };
}
