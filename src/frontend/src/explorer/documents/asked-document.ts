import { create } from 'zustand';

/** The document that the screen is to begin with, where a link has led there, and the words that it was found by. */
export const useAskedDocument = create<{ sourceName: string | null; words: string }>(() => ({
  sourceName: null,
  words: '',
}));
