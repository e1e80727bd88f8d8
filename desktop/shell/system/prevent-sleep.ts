import { type ChildProcess, spawn } from 'node:child_process';

/** On Windows the request lasts as long as the process that made it. */
const WINDOWS_SCRIPT = `
$api = Add-Type -Name Power -PassThru -MemberDefinition '[DllImport("kernel32.dll")] public static extern uint SetThreadExecutionState(uint state);'
$api::SetThreadExecutionState(2147483649) | Out-Null
Wait-Process -Id $args[0]`;

/** Keeps the machine awake, though not its screen, until the returned function is called or this process ends. */
export function preventSleep(): () => void {
  const blocker = startBlocker(String(process.pid));
  // A system without such a program sleeps when it likes; that must not end the work that asked.
  blocker.on('error', () => {});
  blocker.unref();
  return () => void blocker.kill();
}

function startBlocker(pid: string): ChildProcess {
  const options = { stdio: 'ignore', windowsHide: true } as const;
  if (process.platform === 'darwin') return spawn('caffeinate', ['-i', '-w', pid], options);
  if (process.platform === 'win32') {
    return spawn('powershell.exe', ['-NoProfile', '-Command', `& { ${WINDOWS_SCRIPT} } ${pid}`], options);
  }
  const reason = ['--what=sleep', '--who=Kestrelbay', '--why=Work is going on'];
  return spawn('systemd-inhibit', [...reason, 'tail', `--pid=${pid}`, '-f', '/dev/null'], options);
}
