/** A limit that was given, or its default; throws when it is no whole number above zero (or from zero on). */
export function boundedInteger(
  value: number | undefined,
  fallback: number,
  label: string,
  { isZeroAllowed = false } = {},
): number {
  const limit = value ?? fallback;
  if (!Number.isSafeInteger(limit) || limit < (isZeroAllowed ? 0 : 1)) {
    throw new Error(`${label} must be a ${isZeroAllowed ? 'non-negative' : 'positive'} safe integer`);
  }
  return limit;
}
