/**
 * Loaded into the built application before all else. Its clock stands at the time that the test has chosen, so that the
 * slowest machine misses no appointment, and goes on from there as soon as the file appears.
 */
import { statSync } from 'node:fs';

const { CLOCK_STANDS_AT: startMs, CLOCK_GOES_ON: path } = process.env;
const realNow = Date.now;
let offsetMs;

function now() {
  const goesOnMs = offsetMs === undefined && statSync(path, { throwIfNoEntry: false })?.mtimeMs;
  if (goesOnMs) offsetMs = Math.round(Number(startMs) - goesOnMs);
  return offsetMs === undefined ? Number(startMs) : realNow() + offsetMs;
}

Date.now = now;
globalThis.Date = new Proxy(Date, {
  construct: (target, args, self) => Reflect.construct(target, args.length > 0 ? args : [now()], self),
});
