import { join } from 'node:path';
import { createJsonFile } from '#base/files/json-file.js';
import type { CanvasTemplate } from '#shared/projects/templates.js';
import { type JsonRecord, listOf, ownValue, recordOf, textOf } from '#shared/values/unknown-values.js';
import { pickOwnTexts } from './strip-node-data.js';

/**
 * What the user has typed into the nodes of templates. All profiles share the templates, but the texts stay in the profile
 * that they were saved in.
 */
export function createOwnTexts(profileRoot: string) {
  const file = createJsonFile<JsonRecord>({
    path: join(profileRoot, 'template-texts.json'),
    parse: recordOf,
    empty: () => ({}),
  });

  async function keep(templateId: string, graphNodes: unknown): Promise<void> {
    const texts = listOf(graphNodes).flatMap((node, index) => {
      const { type, data } = recordOf(node);
      const own = pickOwnTexts(textOf(type), data);
      return Object.keys(own).length > 0 ? [[`t${index + 1}`, own] as const] : [];
    });
    if (texts.length === 0) return;
    await file.update((stored) => ({ ...stored, [templateId]: Object.fromEntries(texts) }));
  }

  async function addTo(template: CanvasTemplate): Promise<CanvasTemplate> {
    const texts = recordOf(ownValue(await file.read(), template.templateId));
    const nodeTemplates = template.nodeTemplates.map((node) => ({
      ...node,
      data: { ...node.data, ...recordOf(ownValue(texts, node.tempId)) },
    }));
    return { ...template, nodeTemplates };
  }

  async function forget(templateId: string): Promise<void> {
    if (!Object.hasOwn(await file.read(), templateId)) return;
    await file.update(({ [templateId]: _gone, ...others }) => others);
  }

  return { keep, addTo, forget };
}
