import { useState } from 'react';
import type { SourceFile } from '../../../../shared/memory-sources.js';
import { reloadAnswers } from '../../lib/use-answer.js';
import { filesPathOf, rayIdOf, type SourceRay } from '../sources/memory-source.js';
import { convertFileToProject, deleteProjectOfGraphFile } from './project-actions.js';

export type FileActions = ReturnType<typeof useFileActions>;

/** What is under way with which file. Several may be converted at once, but none twice. */
export function useFileActions() {
  const [converting, setConverting] = useState<ReadonlySet<string>>(new Set());
  const [deleting, setDeleting] = useState<ReadonlySet<string>>(new Set());

  async function run(setKeys: typeof setConverting, key: string, work: Promise<void>): Promise<void> {
    setKeys((keys) => new Set(keys).add(key));
    try {
      await work;
    } finally {
      setKeys((keys) => new Set([...keys].filter((each) => each !== key)));
    }
  }

  return {
    isConverting: (ray: SourceRay, file: SourceFile) => converting.has(keyOf(ray, file)),
    isDeleting: (ray: SourceRay, file: SourceFile) => deleting.has(keyOf(ray, file)),
    convert: (ray: SourceRay, file: SourceFile) => {
      const key = keyOf(ray, file);
      if (!converting.has(key)) void run(setConverting, key, convertFileToProject(file, ray));
    },
    remove: (ray: SourceRay, file: SourceFile) => {
      const key = keyOf(ray, file);
      if (deleting.has(key)) return;
      void deleteProjectOfGraphFile(file, async (deletion) => {
        await run(setDeleting, key, deletion);
        await reloadAnswers(filesPathOf(ray));
      });
    },
  };
}

const keyOf = (ray: SourceRay, { name }: SourceFile) => `${rayIdOf(ray)}-${name}`;
