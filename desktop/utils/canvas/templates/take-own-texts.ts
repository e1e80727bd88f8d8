import { isDeepStrictEqual } from 'node:util';
import type { CanvasTemplate } from '#shared/projects/templates.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { createProjectIndex } from '../projects/project-index.js';
import type { OwnTexts } from './own-texts.js';
import { pickSharedData } from './shared-data.js';
import type { TemplateStore } from './template-store.js';

type Places = { store: TemplateStore; ownTexts: OwnTexts; profileRoot: string };

/**
 * Earlier versions have left names, texts and files of a user where all profiles see them. Those of this profile, which its
 * projects or drafts tell, go where new ones are kept.
 */
export async function takeOwnTexts({ store, ownTexts, profileRoot }: Places): Promise<void> {
  const { projects, deletedProjects = [] } = await createProjectIndex({
    indexDir: profileRoot,
  }).loadProjectsIndex();
  const projectIds = new Set([...projects, ...deletedProjects].map(({ id }) => id));
  const onlyForm = new Set<string>();
  for (const { templateId, createdBy, isOnlyForm } of await store.listTemplates()) {
    if (createdBy === 'built-in' || isOnlyForm) continue;
    const template = await store.getTemplate(templateId).catch(() => null);
    if (!template) continue;
    const nodeTemplates = template.nodeTemplates.map((node) => ({
      ...node,
      data: pickSharedData(node.type, node.data),
    }));
    const isShareable = isDeepStrictEqual(nodeTemplates, template.nodeTemplates);
    if (!isShareable) {
      // It waits for the profile that it comes from.
      if (!isOfProject(template, projectIds) && !(await ownTexts.has(templateId))) continue;
      const whole = await ownTexts.addTo(template);
      await ownTexts.keep(templateId, whole.nodeTemplates);
      await store.replaceTemplate({ ...template, nodeTemplates });
    }
    onlyForm.add(templateId);
  }
  await store.noteOnlyForm(onlyForm);
}

function isOfProject({ nodeTemplates }: CanvasTemplate, projectIds: ReadonlySet<string>): boolean {
  return nodeTemplates.some(({ data }) => projectIds.has(textOf(recordOf(data).projectId)));
}
