/** The first of these values that is a time. */
export function findTime(...values: unknown[]): string | undefined {
  return values.find(
    (value): value is string => typeof value === 'string' && !Number.isNaN(Date.parse(value)),
  );
}
