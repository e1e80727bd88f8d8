type Replaceable = { id?: unknown; status?: unknown; supersededBy?: unknown };

/** Without those whose replacement stands among them: an hourly rate that rose five times would be told six times. */
export function withoutReplaced<Entry extends Replaceable>(keystones: readonly Entry[]): Entry[] {
  const ids = new Set(keystones.map(({ id }) => id));
  return keystones.filter(
    ({ status, supersededBy }) => status !== 'superseded' || !supersededBy || !ids.has(supersededBy),
  );
}
