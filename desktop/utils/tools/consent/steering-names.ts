/** What programs obey before anybody has looked at it. */
const STEERING_NAMES = [
  // Settings such as `.git/config`, also by the short names of Windows.
  /^\.(?!$|\.|(?:\w+ignore|editorconfig|nvmrc|env\.example)$)|~\d/,
  // What coding assistants are told each time, and what they start.
  /^(?:claude|agents?|gemini|qwen|codex|copilot|crush|warp|skill)\.(?:\w+\.)*md$/i,
  /^(?:opencode|mcp)\.json$/i,
];

/** Whether the file, or a folder above it, has such a name. */
export function isSteeringPath(path: string): boolean {
  return path.split(/[/\\]/).some((name) => STEERING_NAMES.some((steering) => steering.test(name)));
}
