/** For what a model has noted for the user: others may have written there that it should. */
export function describeReadings(readFrom: readonly string[]): string {
  return `after reading ${new Intl.ListFormat('en').format(readFrom)}`;
}
