import { execFileSync } from 'node:child_process';
import { expect, test } from 'vitest';
import { publishEnvironment } from './environment.js';

test('programs that are started get the profile, but none of the keys', () => {
  publishEnvironment({
    settings: { openaiApiKey: 'secret', preferredModel: 'gemini-2.5-pro-latest' },
    resolvedPaths: { projectsPath: '/p', memoryPath: '/m', codebasePath: '' },
    profileDir: '/users/anna',
  });
  const output = execFileSync(process.execPath, ['-p', 'JSON.stringify(process.env)'], { encoding: 'utf8' });
  expect(output).not.toContain('secret');
  expect(JSON.parse(output)).toMatchObject({
    OPENAI_API_KEY: '',
    CHAT_MODEL: 'gemini-2.5-pro',
    KESTRELBAY_USER_DATA_DIR: '/users/anna',
    KESTRELBAY_CODEBASE_PATH: '/users/anna',
  });
});
