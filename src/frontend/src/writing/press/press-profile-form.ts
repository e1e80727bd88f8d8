/*
 * Turns press profiles into complete form values and back into what is sent. The form works on
 * plain strings only: fillForm closes the gaps before editing, and trimForm cleans up before
 * saving.
 */
import type { PressProfile } from '#shared/writing/writing.js';

export const PRESS_PROFILES = '/api/content/press-profiles';

export type PressProfileForm = Pick<PressProfile, 'label' | 'boilerplate' | 'organization' | 'mediaContact'>;

/**
 * Stored groups are spread over these, so an organization with only a name still gets the other
 * five fields as strings, which holdsText and trimAll can trim.
 */
const EMPTY: PressProfileForm = {
  label: '',
  boilerplate: '',
  organization: { name: '', url: '', logoUrl: '', foundingYear: '', location: '', industry: '' },
  mediaContact: { name: '', email: '', phone: '', role: '' },
};

/** Older profiles may lack some of the fields. */
export function fillForm(profile: Partial<PressProfileForm> = {}): PressProfileForm {
  const { label, boilerplate, organization, mediaContact } = profile;
  return {
    label: label ?? '',
    boilerplate: boilerplate ?? '',
    organization: { ...EMPTY.organization, ...organization },
    mediaContact: { ...EMPTY.mediaContact, ...mediaContact },
  };
}

/**
 * White space is no text: a form with only blanks in it counts as empty.
 */
export function holdsText({ label, boilerplate, organization, mediaContact }: PressProfileForm): boolean {
  return [label, boilerplate, ...Object.values(organization), ...Object.values(mediaContact)].some(
    (text) => text.trim() !== '',
  );
}

/** The boilerplate stays as it was typed. */
export function trimForm({ label, boilerplate, organization, mediaContact }: PressProfileForm) {
  return {
    label: label.trim(),
    boilerplate,
    organization: trimAll(organization),
    mediaContact: trimAll(mediaContact),
  };
}

/**
 * Object.fromEntries forgets the names of the fields. The cast holds because each name is kept.
 */
function trimAll<Fields extends Record<string, string>>(fields: Fields): Fields {
  return Object.fromEntries(Object.entries(fields).map(([name, text]) => [name, text.trim()])) as Fields;
}
