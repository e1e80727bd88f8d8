import { spawn } from 'node:child_process';

/**
 * Runs the built application. When it asks for it, for example to change the profile, it is started anew from here, so
 * that it stays with its terminal.
 */
export function runApplication(args, { onEnd }) {
  let application;
  start();

  function start() {
    let isRelaunched = false;
    application = spawn(process.execPath, args, { stdio: ['inherit', 'inherit', 'inherit', 'ipc'] });
    application.on('message', (message) => {
      isRelaunched = message === 'relaunch';
    });
    application.on('exit', (code) => (isRelaunched ? start() : onEnd(code ?? 1)));
  }

  return { end: () => application.kill() };
}
