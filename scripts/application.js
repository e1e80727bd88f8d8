import { spawn, spawnSync } from 'node:child_process';

/**
 * On Linux, what workers have read of many files would stay with the process for good, since each large piece of memory that is
 * given back raises the limit from which the next one is. A limit that is set stays, and saves 140 MB with a large store.
 */
export const MEMORY_SETTINGS = { MALLOC_TRIM_THRESHOLD_: '131072' };

/**
 * Runs the built application. When it asks for it, for example to change the profile, it is started anew from here, so
 * that it stays with its terminal.
 */
export function runApplication(args, { onEnd }) {
  let application;
  let isEnding = false;
  start();

  function start() {
    let isRelaunched = false;
    application = spawn(process.execPath, args, {
      stdio: ['inherit', 'inherit', 'inherit', 'ipc'],
      env: { ...MEMORY_SETTINGS, ...process.env },
    });
    application.on('message', (message) => {
      isRelaunched = message === 'relaunch';
    });
    application.on('exit', (code) => (isRelaunched && !isEnding ? start() : onEnd(code ?? 1)));
  }

  return {
    /** It saves its last changes first. */
    end() {
      isEnding = true;
      // On Windows a signal would end it at once. One that has just ended hears nothing.
      if (application.connected) application.send('quit', () => {});
    },
  };
}

/** Calls `end` when the user ends this command, also by closing the terminal or killing npm. It may be called again. */
export function whenToldToEnd(end) {
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, end);
  // npm's own end reaches nobody below the shell that it runs its scripts in.
  const npm = process.env.npm_lifecycle_event && process.platform !== 'win32' ? findNpm() : null;
  if (npm) setInterval(() => isRunning(npm) || end(), 1000).unref();
}

function findNpm() {
  const parent = spawnSync('ps', ['-o', 'ppid=,comm=', '-p', String(process.ppid)], { encoding: 'utf8' });
  // Some shells stay between npm and this process, others give way to it.
  const shell = /^\s*(\d+) .*sh$/m.exec(parent.stdout ?? '');
  return shell ? Number(shell[1]) : process.ppid;
}

function isRunning(pid) {
  try {
    return process.kill(pid, 0);
  } catch {
    return false;
  }
}
