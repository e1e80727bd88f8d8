import { readlink } from 'node:fs/promises';
import { connect } from 'node:net';
import { join } from 'node:path';
import { rm } from '#base/files/rename-and-remove.js';

/**
 * A browser that was killed leaves its lock behind. The next one judges it by the computer's name and a process number: had
 * the computer another name then, it asks the user and waits, and another browser that has the number now may be ended for
 * it. The socket beside the lock tells for sure whether anybody is there.
 */
export async function removeAbandonedLock(profileDir: string): Promise<void> {
  try {
    // Systems cut long paths of sockets off, so the browser has it elsewhere. Windows has neither.
    const socket = await readlink(join(profileDir, 'SingletonSocket')).catch(() => null);
    if (!socket || !(await isListening(socket))) await rm(join(profileDir, 'SingletonLock'), { force: true });
  } catch {
    // Then the browser has to say what is wrong with its folder.
  }
}

function isListening(path: string): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = connect(path);
    socket.on('connect', () => {
      socket.destroy();
      resolve(true);
    });
    socket.on('error', () => resolve(false));
  });
}
