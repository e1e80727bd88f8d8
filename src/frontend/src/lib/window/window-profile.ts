/**
 * The profile that this page belongs to, for as long as it lives. Tabs stay open when the application goes on with
 * another person's profile, and share with its pages whatever a browser keeps for an address.
 */
let profileId: string | null = null;

/** Comes before anything else that the page does. */
export function joinProfile(id: string): void {
  profileId = id;
}

/** Null in tests without a page. */
export function getWindowProfile(): string | null {
  return profileId;
}

/** How something is called that pages share, such as a key in local storage, a lock or a channel. */
export function nameInProfile(name: string, id = profileId): string {
  return id === null ? name : `profile:${id}/${name}`;
}
