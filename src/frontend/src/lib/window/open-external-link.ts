/** Opens an address outside the application: the desktop hands new windows over to the system's browser. */
export function openExternalLink(url: string): void {
  window.open(url, '_blank', 'noopener,noreferrer');
}
