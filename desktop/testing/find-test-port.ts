import { findAvailablePort } from '../lifecycle/find-available-port.js';

/**
 * Test files that run at the same time look among different ports: else one could take what another has just found free.
 */
const PORTS_EACH = 300;
const MAX_WORKERS = 64;
/**
 * Away from the ports that the system hands out by itself, where any program could take one before the bind, and above
 * 10080, the last one that `fetch` refuses as unsafe.
 */
const FIRST_PORT = 10_081;

const worker = Number(process.env.VITEST_POOL_ID) % MAX_WORKERS;
// Another run may go on beside this one.
let next = FIRST_PORT + worker * PORTS_EACH + Math.floor((Math.random() * PORTS_EACH) / 2);

/** A port on which nobody listens, and another one each time. */
export async function findTestPort(): Promise<number> {
  const port = await findAvailablePort(next, PORTS_EACH / 3);
  next = port + 1;
  return port;
}
