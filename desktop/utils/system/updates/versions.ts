type Version = { numbers: number[]; prerelease: string };

/** Positive when `left` is the newer version; null when either text is no version. */
export function compareVersions(left: string, right: string): number | null {
  const [a, b] = [parseVersion(left), parseVersion(right)];
  if (!a || !b) return null;
  for (const [index, number] of a.numbers.entries()) {
    const difference = Math.sign(number - b.numbers[index]!);
    if (difference !== 0) return difference;
  }
  if (a.prerelease === b.prerelease) return 0;
  // A release is newer than the versions that led to it.
  if (!a.prerelease) return 1;
  if (!b.prerelease) return -1;
  return a.prerelease.localeCompare(b.prerelease, 'en');
}

function parseVersion(text: string): Version | null {
  const match = /^(\d+)\.(\d+)\.(\d+)(?:-([0-9A-Za-z.-]+))?(?:\+[0-9A-Za-z.-]+)?$/.exec(text);
  if (!match) return null;
  const numbers = match.slice(1, 4).map(Number);
  return numbers.every(Number.isSafeInteger) ? { numbers, prerelease: match[4] ?? '' } : null;
}
