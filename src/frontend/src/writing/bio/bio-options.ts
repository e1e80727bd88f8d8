/*
 * Holds the choices a bio offers, with the words shown for them, and derives a bio's name from its
 * title or kind. The values and keys are those of the shared bio types, so the compiler refuses
 * one that the types do not know.
 */
import type { BioPerspective, BioPreset, BioRecord, BioSource } from '#shared/profile/bios.js';

/**
 * The order here is the order on the screen.
 */
export const BIO_PRESETS: { value: BioPreset; label: string; hint: string }[] = [
  {
    value: 'byline',
    label: 'Byline',
    hint: '1–2 sentences. Article bylines, podcast guesting.',
  },
  {
    value: 'short-bio',
    label: 'Short Bio',
    hint: '~50 words. Speaker bios, conference programs.',
  },
  {
    value: 'about-page',
    label: 'About Page',
    hint: '~300 words / few paragraphs. Personal site About Us.',
  },
];

export const PERSPECTIVES: { value: BioPerspective; label: string }[] = [
  { value: 'first-person', label: 'First person' },
  { value: 'third-person', label: 'Third person' },
];

/**
 * Each key is a switch in a bio's `sources`. The hints are display text; turning a source on or
 * off happens in the bio itself.
 */
export const BIO_CONTEXT_SOURCES: { key: BioSource; label: string; hint: string }[] = [
  { key: 'wayfold', label: 'Wayfold', hint: 'Rich biographical summary used in every default graph' },
  {
    key: 'lumoraIdentity',
    label: 'Lumora Identity',
    hint: 'Self-notes + convergence across AI partners',
  },
  { key: 'keystones', label: 'Keystones', hint: 'Approved high-signal identity facts' },
  { key: 'timeline', label: 'Timeline', hint: 'Chronological life events' },
  { key: 'projects', label: 'Projects', hint: 'Active project metadata for current-work lines' },
  { key: 'notebook', label: 'Notebook', hint: 'Folder structure as orientation (off by default)' },
];

/** What a bio is called. */
export function nameBio({ title, preset }: Pick<BioRecord, 'title' | 'preset'>): string {
  // `||` passes over an empty string as well: a title of "  " with the preset "byline" gives
  // "Byline".
  return title.trim() || BIO_PRESETS.find(({ value }) => value === preset)?.label || 'Untitled';
}
