// Runs in a thread of its own within each process that the application starts, and ends that process with all that it has
// started when the application is gone. The process itself may be too busy to notice.
const { spawnSync } = require('node:child_process');
const { workerData: applicationId } = require('node:worker_threads');

const LOOK_MS = 500;

setInterval(() => {
  if (!isApplicationThere()) endOwnTree();
}, LOOK_MS);

function isApplicationThere() {
  // Elsewhere than on Windows, somebody else has become the parent by then, and the number may be another program's.
  if (process.ppid !== applicationId) return false;
  try {
    return process.kill(applicationId, 0);
  } catch {
    return false;
  }
}

function endOwnTree() {
  if (process.platform === 'win32') {
    spawnSync('taskkill.exe', ['/pid', String(process.pid), '/T', '/F'], { windowsHide: true });
    return;
  }
  try {
    process.kill(-process.pid, 'SIGKILL');
  } catch {
    process.kill(process.pid, 'SIGKILL');
  }
}
