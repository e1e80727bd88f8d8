/*
 * Makes shelf files out of the documents attached to project nodes. Listing reads no document;
 * each entry carries a `read` that loads its bytes when the shelf asks. That call resolves the
 * project's workspace, checks the path against it and turns the bytes into text.
 */
import { readFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { resolveWithinRoot } from '#base/paths/path-policy.js';
import type { ProjectEntry } from '#shared/projects/projects.js';
import { listOwnNodes, type Projects } from '../../canvas/projects/own-nodes.js';
import { createProjectWorkspaces } from '../../canvas/projects/project-workspaces.js';
import { readDocumentText } from '../../imports/documents/document-text.js';
import { joinTexts, type ShelfFile } from './text-shelf.js';

/** Lists the documents that went along with messages. */
export function createAttachedTexts({ projectsPath, ...projects }: Projects & { projectsPath: string }) {
  const { resolveProjectWorkspace } = createProjectWorkspaces({ projectsPath });

  async function readAttached(project: ProjectEntry, filePath: string): Promise<Buffer | undefined> {
    const workspace = await resolveProjectWorkspace(project);
    // An agent may have written any path into a node.
    const file = workspace.ok ? resolveWithinRoot(workspace.path, filePath) : workspace;
    // A refused path and a failed read both end as undefined, and the shelf tries such a file
    // again at its next update.
    return file.ok ? readFile(file.path).catch(() => undefined) : undefined;
  }

  return async function listAttachedTexts(): Promise<ShelfFile[]> {
    return (await listOwnNodes(projects)).flatMap(({ files, graphId, project }) =>
      files.map(({ nodeId, name, filePath }) => {
        // With both ids in it, nodes of two graphs stay apart even if their own ids are alike.
        const id = `attached_${graphId}_${nodeId}`;
        const tags = ['source:kestrelbay', `project:${project.id}`];
        const about = { id, type: 'attached_file', tags, data: { title: name, nodeId } };
        return {
          id,
          path: join(projectsPath, project.folderName || project.id, filePath),
          async read() {
            const bytes = await readAttached(project, filePath);
            // Undefined, not an empty list, because the shelf would keep an empty list as read
            // until the file changes.
            return bytes && [{ text: joinTexts(name, await readText(bytes, filePath)), about }];
          },
        };
      }),
    );
  };
}

/** Of a picture, or a document that is damaged, only the name is known. */
function readText(bytes: Buffer, path: string): Promise<string | null> {
  // `joinTexts` drops the null, so the name alone is left as the text.
  return readDocumentText(bytes, basename(path)).catch(() => null);
}
