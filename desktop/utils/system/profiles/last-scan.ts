/**
 * When this profile was last scanned. The settings belong to all profiles, and `latest`, the time in them, may be that of
 * another one, whose scan has read none of this one's texts: `scans` has each profile's own.
 */
export function lastScanOf(
  profileId: string,
  latest: string | null,
  scans: Record<string, string> = {},
): string | null {
  const isOfAnother = Object.entries(scans).some(([id, time]) => id !== profileId && time === latest);
  return (isOfAnother ? scans[profileId] : latest) ?? null;
}
