import { create } from 'zustand';

/** Outlives a look at another tab or screen. */
export const useChosenDocuments = create(() => ({ files: [] as File[] }));

export function chooseDocuments(files: File[]): void {
  useChosenDocuments.setState({ files });
}
