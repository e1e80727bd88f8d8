import { showToast } from '#lib/window/toast.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import type { ProjectEntry } from '#shared/projects/projects.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { readDraft } from '../graph/kept-drafts.js';
import { downloadText } from './download-text.js';
import type { GraphFile } from './graph-file.js';
import { describeLeftFiles } from './left-files.js';
import { buildLightweightExport, type LightExportOptions } from './light-export.js';
import { exportGraphAsMarkdown } from './markdown-transcript.js';

export type ExportOptions = LightExportOptions & { format: 'json' | 'markdown' };

type ExportSource = Pick<CanvasOps, 'getNodes' | 'getEdges' | 'graphId'>;

/** Hands the open graph to the user as a file; false when that failed. */
export function runExport(
  canvas: ExportSource,
  options: ExportOptions,
  { name: projectName, isPrivate }: Partial<Pick<ProjectEntry, 'name' | 'isPrivate'>> = {},
): boolean {
  const { graphId } = canvas;
  const nodes = canvas.getNodes();
  const edges = canvas.getEdges();
  const fileName = `flow-project-${(projectName || graphId || 'graph').replace(/\s+/g, '_')}`;
  try {
    if (options.format === 'markdown') {
      const text = exportGraphAsMarkdown(nodes, edges, {
        includeToolResults: options.includeToolResults,
        projectName: projectName || graphId || 'Kestrelbay Conversation',
      });
      const done = 'Exported graph as markdown transcript.';
      downloadText(text, `${fileName}.md`, 'text/markdown;charset=utf-8', done);
    } else {
      const addDraft = (node: CanvasNode) => {
        const unsentText = readDraft(graphId, node.id);
        return unsentText ? { ...node, data: { ...node.data, unsentText } } : node;
      };
      const graph = {
        ...buildLightweightExport({ nodes: nodes.map(addDraft), edges }, options),
        ...(isPrivate && { isPrivate }),
      } satisfies GraphFile;
      const done = `Exported graph (lightweight by default). ${describeLeftFiles(nodes)}`.trim();
      downloadText(JSON.stringify(graph, null, 2), `${fileName}.json`, 'application/json', done);
    }
    return true;
  } catch (error) {
    console.error('[TopBar] The export failed:', error);
    showToast('Export failed.', 4000, 'error');
    return false;
  }
}
