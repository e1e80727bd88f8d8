/** What no operation may touch, for those who show it. */
export const EXCLUDED_PATHS = [
  '.env',
  '**/.env',
  '**/.env.*',
  '**/node_modules/**',
  '**/dist/**',
  '**/.git/**',
  '**/.vscode/**',
  '**/secrets/**',
  '**/password*.txt',
  '**/credentials*.json',
];

const EXCLUDED_SEGMENTS = new Set(['.env', 'node_modules', 'dist', '.git', '.vscode', 'secrets']);
const EXCLUDED_NAME = /^(\.env\..*|password.*\.txt|credentials.*\.json)$/s;

/** Takes a whole path with forward slashes. */
export function isExcludedPath(path: string, platform = process.platform): boolean {
  // On these systems ".ENV" opens the same file.
  const ignoresCase = platform === 'win32' || platform === 'darwin';
  const segments = (ignoresCase ? path.toLowerCase() : path).split('/');
  return segments.some((segment) => EXCLUDED_SEGMENTS.has(segment)) || EXCLUDED_NAME.test(segments.at(-1)!);
}
