import { readdirSync, readFileSync } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import type { DebugLog } from '#base/debug-log.js';
import { createJsonFile, readIfPresent } from '#base/files/json-file.js';
import { parseJson } from '#base/files/parse-json.js';
import { rm } from '#base/files/rename-and-remove.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { validatePathId } from '#base/paths/path-policy.js';
import type { CanvasTemplate, TemplateEntry } from '#shared/projects/templates.js';
import { isRecord } from '#shared/values/unknown-values.js';
import { describeTemplate, readTemplate } from './build-template.js';
import { STARTER_TEMPLATES } from './starter-templates.js';

type StoreOptions = {
  templatesDir: string;
  /** Where the application's own longer templates lie. */
  builtInDir: string;
  /** Where a profile that was restored from a backup has brought its templates. */
  restoredDir: string;
  debugLog: DebugLog;
};

const INDEX_NAME = 'template_index';

export type TemplateStore = ReturnType<typeof createTemplateStore>;

/** The templates that all profiles share: one file for each, and a list so that showing them opens none. */
export function createTemplateStore({ templatesDir, builtInDir, restoredDir, debugLog }: StoreOptions) {
  const index = createJsonFile<TemplateEntry[]>({
    path: join(templatesDir, `${INDEX_NAME}.json`),
    parse(value, isRescued) {
      // The files of the templates tell more than what is left of a damaged list.
      if (isRescued || !Array.isArray(value)) throw new Error('Not a whole list of templates');
      // Only this application writes the file.
      return value.filter(isRecord) as TemplateEntry[];
    },
    // Without the list the user's templates would be lost to sight, though their files are there.
    empty: () => readTemplatesIn(templatesDir).map(describeTemplate),
  });

  /** Null for a name that no template can have. */
  function findPath(templateId: string): string | null {
    const id = validatePathId(templateId);
    // On some systems letters of either case name the same file.
    if (!id.ok || id.value.toLowerCase() === INDEX_NAME) return null;
    return join(templatesDir, `${id.value}.json`);
  }

  async function getTemplate(templateId: string): Promise<CanvasTemplate | null> {
    const path = findPath(templateId);
    const text = path && (await readIfPresent(path));
    if (!text) return null;
    const template = readTemplate(parseJson(text));
    if (!template) throw new Error('This template is damaged');
    return template;
  }

  async function addTemplates(templates: CanvasTemplate[]): Promise<void> {
    await index.update(async (entries) => {
      const added: TemplateEntry[] = [];
      for (const template of templates) {
        const path = findPath(template.templateId);
        if (!path) continue;
        await writeFileAtomic(path, JSON.stringify(template, null, 2));
        added.push(describeTemplate(template));
      }
      // A list that was just made anew from the files has them already.
      const addedIds = new Set(added.map(({ templateId }) => templateId));
      return [...entries.filter(({ templateId }) => !addedIds.has(templateId)), ...added];
    });
  }

  /** For one of which the list tells the same as before. */
  async function replaceTemplate(template: CanvasTemplate): Promise<void> {
    const path = findPath(template.templateId);
    if (path) await writeFileAtomic(path, JSON.stringify(template, null, 2));
  }

  /** Of these, no later start need look for what is their user's own. */
  async function noteOnlyForm(templateIds: ReadonlySet<string>): Promise<void> {
    if (templateIds.size === 0) return;
    await index.update((entries) =>
      entries.map((entry) => (templateIds.has(entry.templateId) ? { ...entry, isOnlyForm: true } : entry)),
    );
  }

  async function deleteTemplate(templateId: string): Promise<void> {
    const path = findPath(templateId);
    if (!path) return;
    await index.update(async (entries) => {
      await rm(path, { force: true });
      return entries.filter((entry) => entry.templateId !== templateId);
    });
  }

  /** Adds what the list does not have, so a built-in that the user has deleted returns with the next start. */
  async function seed(): Promise<void> {
    try {
      await addMissing(await findBuiltIns());
      await takeRestored();
    } catch {
      debugLog('[Templates] Seed error');
    }
  }

  async function addMissing(templates: CanvasTemplate[]): Promise<void> {
    const known = new Set((await index.read()).map(({ templateId }) => templateId));
    const missing = templates.filter(({ templateId }) => !known.has(templateId));
    if (missing.length > 0) await addTemplates(missing);
  }

  /** A file takes the place of a starter with the same id. */
  async function findBuiltIns(): Promise<CanvasTemplate[]> {
    const fromFiles = readTemplatesIn(builtInDir, () => debugLog('[Templates] Skipping a built-in template'));
    const fileIds = new Set(fromFiles.map(({ templateId }) => templateId));
    const starters = STARTER_TEMPLATES.filter(({ templateId }) => !fileIds.has(templateId));
    const createdAt = new Date().toISOString();
    return [...starters, ...fromFiles].map((template) => ({ ...template, createdAt, createdBy: 'built-in' }));
  }

  /** They move over to the others, and can be deleted like them from then on. */
  async function takeRestored(): Promise<void> {
    for (const name of await readdir(restoredDir).catch(() => [])) {
      const path = join(restoredDir, name);
      const template = readTemplateFile(path);
      if (template && findPath(template.templateId)) {
        await addMissing([template]);
        await rm(path);
      }
    }
  }

  return {
    ...{ listTemplates: index.read, getTemplate, addTemplates, replaceTemplate, noteOnlyForm },
    ...{ deleteTemplate, seed },
  };
}

/** The templates of a folder, in its order. */
function readTemplatesIn(folder: string, onUnusable = () => {}): CanvasTemplate[] {
  let names: string[];
  try {
    names = readdirSync(folder);
  } catch {
    return [];
  }
  return names
    .filter((name) => name.endsWith('.json') && name !== `${INDEX_NAME}.json`)
    .flatMap((name) => {
      const template = readTemplateFile(join(folder, name));
      if (!template) onUnusable();
      return template ?? [];
    });
}

function readTemplateFile(path: string): CanvasTemplate | null {
  try {
    return readTemplate(parseJson(readFileSync(path, 'utf8')));
  } catch {
    return null;
  }
}
