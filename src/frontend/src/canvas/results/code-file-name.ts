import { ownValue } from '#shared/values/unknown-values.js';

/** The extension of a file by the language that a model names above its code. */
const CODE_LANGUAGE_EXTENSIONS: Readonly<Record<string, string>> = {
  typescript: '.ts',
  ts: '.ts',
  tsx: '.tsx',
  javascript: '.js',
  js: '.js',
  jsx: '.jsx',
  python: '.py',
  py: '.py',
  ruby: '.rb',
  rb: '.rb',
  rust: '.rs',
  rs: '.rs',
  go: '.go',
  java: '.java',
  csharp: '.cs',
  cs: '.cs',
  'c#': '.cs',
  cpp: '.cpp',
  'c++': '.cpp',
  c: '.c',
  h: '.h',
  hpp: '.hpp',
  json: '.json',
  yaml: '.yaml',
  yml: '.yaml',
  xml: '.xml',
  html: '.html',
  css: '.css',
  scss: '.scss',
  less: '.less',
  markdown: '.md',
  md: '.md',
  shell: '.sh',
  bash: '.sh',
  sh: '.sh',
  powershell: '.ps1',
  ps1: '.ps1',
  bat: '.bat',
  sql: '.sql',
  toml: '.toml',
  ini: '.ini',
};

/** The index counts the blocks that were cut out of the same answer before. */
export function extractedFileName(language: string, index: number): string {
  const tag = language.toLowerCase();
  if (tag === 'dockerfile') return 'Dockerfile';
  return `extracted-${index + 1}${ownValue(CODE_LANGUAGE_EXTENSIONS, tag) ?? '.txt'}`;
}
