import { useState } from 'react';
import { loadFiles } from './sources/load-files.js';
import { rayIdOf, type SourceFile, type SourceRay } from './sources/memory-source.js';

/** Which sources are open, which folder is chosen in them, and which of its files is shown. */
export function useSourceBrowser() {
  const [expandedSources, setExpandedSources] = useState<ReadonlySet<string>>(new Set());
  const [selectedRay, setSelectedRay] = useState<SourceRay | null>(null);
  const [shownFile, setShownFile] = useState<{ ray: SourceRay; file: SourceFile } | null>(null);

  const expand = (name: string) => setExpandedSources((names) => new Set(names).add(name));

  return {
    expandedSources,
    selectedRay,
    shownFile,
    expand,
    toggleSource: (name: string) => {
      if (!expandedSources.has(name)) return expand(name);
      setExpandedSources(new Set([...expandedSources].filter((each) => each !== name)));
    },
    /** A second time, it closes the folder again. */
    toggleRay: (ray: SourceRay) => {
      const isSelected = selectedRay && rayIdOf(selectedRay) === rayIdOf(ray);
      setSelectedRay(isSelected ? null : ray);
    },
    closeRay: () => setSelectedRay(null),
    showFile: (ray: SourceRay, file: SourceFile) => {
      setSelectedRay(ray);
      setShownFile({ ray, file });
    },
    showFileAt: async (ray: SourceRay, index: number) => {
      const file = (await loadFiles(ray).catch(() => []))[index];
      setSelectedRay(ray);
      if (file) setShownFile({ ray, file });
    },
    closeFile: () => setShownFile(null),
  };
}
