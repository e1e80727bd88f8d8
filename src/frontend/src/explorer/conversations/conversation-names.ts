const ID = /^[\da-f]{8}[-\s][-\s\da-f]{20,}$/i;

/** Claude Code calls a project by its whole path, "-home-nora-plant-lists", of which the beginning is the same for all. */
const HOME_FOLDER = /^[\s-](?:home|Users|[A-Z][\s-]+Users)[\s-][^\s-]+[\s-]+/;

/** What a conversation is called. Imports name some by their files, "boat_knot", or by nothing but an id. */
export function nameConversation(title: string): string {
  if (ID.test(title)) return '';
  const name = title.replace(HOME_FOLDER, '').replaceAll('_', ' ').trim();
  return name.charAt(0).toUpperCase() + name.slice(1);
}
