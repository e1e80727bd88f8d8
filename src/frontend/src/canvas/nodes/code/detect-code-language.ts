/*
 * Settles the language of a file: a named one wins as it stands, and an empty one or `auto` gives
 * way to a lookup by file ending.
 */
import { ownValue } from '#shared/values/unknown-values.js';

const LANGUAGES: Record<string, string> = {
  ts: 'typescript',
  tsx: 'typescript',
  js: 'javascript',
  jsx: 'javascript',
  py: 'python',
  rb: 'ruby',
  rs: 'rust',
  go: 'go',
  java: 'java',
  cs: 'csharp',
  cpp: 'cpp',
  hpp: 'cpp',
  c: 'c',
  h: 'c',
  bat: 'bat',
  toml: 'ini',
  ini: 'ini',
  json: 'json',
  yaml: 'yaml',
  yml: 'yaml',
  xml: 'xml',
  html: 'html',
  css: 'css',
  scss: 'scss',
  less: 'less',
  md: 'markdown',
  sh: 'shell',
  bash: 'shell',
  ps1: 'powershell',
  sql: 'sql',
  dockerfile: 'dockerfile',
};

/** The language that was named for a file, else the one that its name tells. */
export function detectCodeLanguage(language = '', filePath = ''): string {
  if (language && language !== 'auto') return language;
  // Without a dot the whole name is looked up, which is how `Dockerfile` is found. Only own keys
  // count, so `a.constructor` gives `plaintext`.
  return ownValue(LANGUAGES, filePath.split('.').at(-1)!.toLowerCase()) ?? 'plaintext';
}
