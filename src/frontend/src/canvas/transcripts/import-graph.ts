import { sendJson } from '#lib/server/api.js';
import { explainFailure } from '#lib/server/explain-failure.js';
import { showToast } from '#lib/window/toast.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import type { NewProject, ProjectChange, ProjectEntry } from '#shared/projects/projects.js';
import { errorMessage, textOf } from '#shared/values/unknown-values.js';
import { createFileBringing } from '../files/bring-files.js';
import { invalidateGraphCache } from '../graph/graph-cache.js';
import { keepDraft } from '../graph/kept-drafts.js';
import { parseGraphFile } from './graph-file.js';
import { type ImportPlaceholderInfo, keepImportNote } from './import-note.js';
import { lacksWorkingMemory } from './light-export.js';
import { countOmittedResults } from './omitted-results.js';

type ImportOptions = {
  /** Called as soon as it is known that the file came without some of its contents. */
  onOmissions: (info: ImportPlaceholderInfo) => void;
  onSwitchProject: (projectId: string) => void;
};

/** Makes a new project of a graph file and opens it. Rejects with the reason, and then leaves no project behind. */
export async function importGraphFile(
  file: File,
  { onOmissions, onSwitchProject }: ImportOptions,
): Promise<void> {
  const { nodes, edges, isPrivate } = parseGraphFile(await file.text());
  const info: ImportPlaceholderInfo = {
    toolOmittedCount: nodes.reduce((count, node) => count + countOmittedResults(node), 0),
    userContextOmitted: nodes.some(lacksWorkingMemory),
  };
  const hasOmissions = info.toolOmittedCount > 0 || info.userContextOmitted;
  if (hasOmissions) onOmissions(info);

  showToast('Creating new project for imported graph...', 2000, 'success');
  const projectName = file.name.replace(/\.json$/i, '').trim() || 'Imported Graph';
  const project = await sendJson<ProjectEntry>('POST', '/api/projects/create', {
    projectName,
  } satisfies NewProject);
  try {
    if (isPrivate) {
      const privacy: ProjectChange = { isPrivate };
      await sendJson('PATCH', `/api/projects/${encodeURIComponent(project.id)}`, privacy);
    }
    const graphId = project.primaryGraphId;
    // A deleted project of this name can have left changes here that would take the place of the import.
    if (graphId) invalidateGraphCache(graphId);
    const bringFile = createFileBringing({ projectId: project.id, graphId: textOf(graphId) });
    const ownNodes: CanvasNode[] = [];
    // One after the other: each file passes through the memory.
    for (const node of nodes) {
      const { unsentText, ...data } = node.data;
      ownNodes.push({ ...node, data: await bringFile(data) });
    }
    const graph = { nodes: ownNodes, edges };
    await sendJson('POST', '/api/persist-graph', { graphId, graph, isImported: true });
    for (const { id, data } of nodes) keepDraft(textOf(graphId), id, textOf(data.unsentText));
  } catch (error) {
    console.error('[TopBar] The imported graph was not saved:', errorMessage(error));
    // An empty project of this name would stand in the way of the next try.
    await sendJson('DELETE', `/api/projects/${encodeURIComponent(project.id)}`).catch((error) =>
      console.error('[TopBar] The empty project stays:', errorMessage(error)),
    );
    throw new Error(explainFailure(error, 'Failed to save imported graph data'));
  }

  if (hasOmissions) keepImportNote(info);
  onSwitchProject(project.id);
  showToast(`Graph imported successfully as new project: "${project.name}"`, 4000, 'success');
}
