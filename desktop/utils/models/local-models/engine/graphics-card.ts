import { existsSync } from 'node:fs';

/** Linux shows here what can compute. */
const LINUX_CARDS = ['/dev/dri', '/dev/nvidiactl', '/dev/kfd', '/dev/dxg'];

/** Where there is none for sure, nobody has to start the engine, or its drivers, to find that out. */
export function mayHaveGraphicsCard(): boolean {
  return process.platform !== 'linux' || LINUX_CARDS.some((path) => existsSync(path));
}
