/*
 * Ties the buttons of the file rows to the work on projects and keeps track of what is running.
 * Each piece of work runs under a key made of its kind, the folder and the file, and isConverting
 * and isDeleting ask for that same key.
 */
import { reloadAnswers } from '#lib/server/use-answer.js';
import { toastFailure, useAttempts } from '#lib/server/use-attempts.js';
import type { SourceFile } from '#shared/memory/memory-sources.js';
import { filesPathOf, rayIdOf, type SourceRay } from '../sources/memory-source.js';
import { askToDeleteProjectOf, convertFileToProject, deleteProject } from './project-actions.js';

const DELETION_FAILED = 'Error deleting project';

export type FileActions = ReturnType<typeof useFileActions>;

/** What is under way with which file. Several may be converted at once, but none twice. */
export function useFileActions() {
  const { attempt, isRunning } = useAttempts();

  return {
    isConverting: (ray: SourceRay, file: SourceFile) => isRunning(`convert ${keyOf(ray, file)}`),
    isDeleting: (ray: SourceRay, file: SourceFile) => isRunning(`delete ${keyOf(ray, file)}`),
    convert: (ray: SourceRay, file: SourceFile) =>
      void attempt(
        'The conversation could not be converted',
        () => convertFileToProject(file.name, ray),
        `convert ${keyOf(ray, file)}`,
      ),
    async remove(ray: SourceRay, file: SourceFile): Promise<void> {
      // The question is asked outside the attempt, so the row does not show as being deleted while
      // the dialog is still open.
      const project = await askToDeleteProjectOf(file).catch((error) => toastFailure(error, DELETION_FAILED));
      if (!project) return;
      // The list is fetched again only after the deletion has succeeded.
      const work = () => deleteProject(project).then(() => reloadAnswers(filesPathOf(ray)));
      await attempt(DELETION_FAILED, work, `delete ${keyOf(ray, file)}`);
    },
  };
}

/**
 * The ray's id is part of it because files in different folders may share a name.
 */
const keyOf = (ray: SourceRay, { name }: SourceFile) => `${rayIdOf(ray)}-${name}`;
