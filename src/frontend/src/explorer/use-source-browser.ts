import { useRef, useState } from 'react';
import type { SourceFile } from '#shared/memory/memory-sources.js';
import { loadFiles } from './sources/load-files.js';
import { rayIdOf, type SourceRay } from './sources/memory-source.js';

/** Which sources are open, which folder is chosen in them, and which of its files is shown. */
export function useSourceBrowser() {
  const [expandedSources, setExpandedSources] = useState<ReadonlySet<string>>(new Set());
  const [selectedRay, setSelectedRay] = useState<SourceRay | null>(null);
  const [shownFile, setShownFile] = useState<{ ray: SourceRay; file: SourceFile } | null>(null);
  /** Counts what was chosen: a list that comes late must not open its file over that. */
  const choices = useRef(0);

  const expand = (name: string) => setExpandedSources((names) => new Set(names).add(name));

  return {
    expandedSources,
    selectedRay,
    shownFile,
    expand,
    collapseAll: () => setExpandedSources(new Set()),
    toggleSource: (name: string) => {
      if (!expandedSources.has(name)) return expand(name);
      setExpandedSources(new Set([...expandedSources].filter((each) => each !== name)));
    },
    /** A second time, it closes the folder again. */
    toggleRay: (ray: SourceRay) => {
      choices.current += 1;
      const isSelected = selectedRay && rayIdOf(selectedRay) === rayIdOf(ray);
      setSelectedRay(isSelected ? null : ray);
    },
    closeRay: () => setSelectedRay(null),
    showFile: (ray: SourceRay, file: SourceFile) => {
      choices.current += 1;
      setSelectedRay(ray);
      setShownFile({ ray, file });
    },
    showFileAt: async (ray: SourceRay, index: number) => {
      choices.current += 1;
      const choice = choices.current;
      const file = (await loadFiles(ray).catch(() => []))[index];
      if (choice !== choices.current) return;
      setSelectedRay(ray);
      if (file) setShownFile({ ray, file });
    },
    closeFile: () => {
      choices.current += 1;
      setShownFile(null);
    },
  };
}
