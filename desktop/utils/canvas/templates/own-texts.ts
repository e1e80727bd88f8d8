import { join } from 'node:path';
import { createJsonFile } from '#base/files/json-file.js';
import type { CanvasTemplate } from '#shared/projects/templates.js';
import { type JsonRecord, listOf, ownValue, recordOf, textOf } from '#shared/values/unknown-values.js';
import { listMarks } from '#store/privacy/marked-record.js';
import { stripNodeData } from './strip-node-data.js';

export type OwnTexts = ReturnType<typeof createOwnTexts>;

/**
 * What the nodes of templates hold of the user's own. All profiles share the templates, but names, texts and files stay in the
 * profile that they were saved in.
 */
export function createOwnTexts(profileRoot: string) {
  const file = createJsonFile<JsonRecord>({
    path: join(profileRoot, 'template-texts.json'),
    parse: recordOf,
    empty: () => ({}),
  });

  /** On the next canvas, they stay as private as the project that they come from. */
  async function keep(templateId: string, graphNodes: unknown, projectId?: unknown): Promise<void> {
    const texts = listOf(graphNodes).flatMap((node, index) => {
      const { type, data } = recordOf(node);
      const own = stripNodeData(textOf(type), data);
      if (Object.keys(own).length === 0) return [];
      const madeFrom = listMarks([{ projectId, madeFrom: own.madeFrom }]);
      return [[`t${index + 1}`, { ...own, ...(madeFrom.length > 0 && { madeFrom }) }] as const];
    });
    if (texts.length === 0) return;
    await file.update((stored) => ({ ...stored, [templateId]: Object.fromEntries(texts) }));
  }

  async function addTo(template: CanvasTemplate): Promise<CanvasTemplate> {
    const texts = recordOf(ownValue(await file.read(), template.templateId));
    const nodeTemplates = template.nodeTemplates.map((node) => ({
      ...node,
      // Earlier versions have kept more of them.
      data: { ...node.data, ...stripNodeData(node.type, ownValue(texts, node.tempId)) },
    }));
    return { ...template, nodeTemplates };
  }

  const has = async (templateId: string) => Object.hasOwn(await file.read(), templateId);

  async function forget(templateId: string): Promise<void> {
    if (!(await has(templateId))) return;
    await file.update(({ [templateId]: _gone, ...others }) => others);
  }

  return { keep, addTo, has, forget };
}
