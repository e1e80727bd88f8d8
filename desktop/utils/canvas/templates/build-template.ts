import { randomBytes } from 'node:crypto';
import type { NodeSize } from '#shared/graph/graph-records.js';
import type { CanvasTemplate, TemplateEntry } from '#shared/projects/templates.js';
import { isRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { pickSharedData } from './shared-data.js';

type SaveRequest = {
  name: string;
  description?: unknown;
  category?: unknown;
  createdBy?: unknown;
  graphNodes: unknown[];
  graphEdges?: unknown;
};

/** Keeps of a canvas how it is built, and nothing that its user has said, typed or named. */
export function buildTemplate({ graphNodes, graphEdges, ...request }: SaveRequest): CanvasTemplate {
  const category = textOf(request.category).trim();
  const nodes = graphNodes.map(readNode);
  const left = Math.min(...nodes.map(({ x }) => x));
  const top = Math.min(...nodes.map(({ y }) => y));
  const tempIds = new Map(nodes.map(({ id }, index) => [id, `t${index + 1}`]));
  return {
    // 48 random bits are 8 letters.
    templateId: `tpl_${randomBytes(6).toString('base64url')}`,
    name: request.name,
    description: textOf(request.description).trim(),
    ...(category && { category }),
    createdAt: new Date().toISOString(),
    createdBy: textOf(request.createdBy) || 'user',
    nodeTemplates: nodes.map(({ type, data, x, y, size, style }, index) => ({
      tempId: `t${index + 1}`,
      type,
      relativePosition: { x: Math.round(x - left), y: Math.round(y - top) },
      ...(size && { size }),
      ...(style && { style }),
      data: pickSharedData(type, data),
    })),
    edgeTemplates: listOf(graphEdges).flatMap((edge) => {
      const { source, target, data } = recordOf(edge);
      const sourceTempId = tempIds.get(source);
      const targetTempId = tempIds.get(target);
      if (!sourceTempId || !targetTempId) return [];
      return [{ sourceTempId, targetTempId, ...(recordOf(data).autoForward ? { autoForward: true } : {}) }];
    }),
  };
}

/** What the list of templates shows. */
export function describeTemplate(template: CanvasTemplate): TemplateEntry {
  const { templateId, name, description, category, createdAt, createdBy } = template;
  return {
    templateId,
    name,
    description,
    ...(category && { category }),
    createdAt,
    createdBy,
    nodeCount: template.nodeTemplates.length,
    edgeCount: template.edgeTemplates.length,
  };
}

/** Null for what is no template. Its edges may be missing. */
export function readTemplate(value: unknown): CanvasTemplate | null {
  if (!isRecord(value) || !textOf(value.templateId) || !Array.isArray(value.nodeTemplates)) return null;
  // Whoever wrote the nodes, the canvas copes with what is missing in them.
  return { description: '', ...value, edgeTemplates: listOf(value.edgeTemplates) } as CanvasTemplate;
}

function readNode(node: unknown) {
  const { id, type, position, data, size, style } = recordOf(node);
  const { x, y } = recordOf(position);
  return {
    ...{ id, type: textOf(type) || 'textOutput', data, x: Number(x) || 0, y: Number(y) || 0 },
    ...{ size: readSize(size), style: readStyle(style) },
  };
}

function readSize(size: unknown): NodeSize | undefined {
  const { width, height } = recordOf(size);
  return typeof width === 'number' && typeof height === 'number' ? { width, height } : undefined;
}

function readStyle(style: unknown): Partial<NodeSize> | undefined {
  const { width, height } = recordOf(style);
  const given = {
    ...(typeof width === 'number' && { width }),
    ...(typeof height === 'number' && { height }),
  };
  return Object.keys(given).length > 0 ? given : undefined;
}
