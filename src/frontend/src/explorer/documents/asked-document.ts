import { create } from 'zustand';

/** The document that the screen is to begin with, where a link has led there. */
export const useAskedDocument = create<{ sourceName: string | null }>(() => ({ sourceName: null }));
