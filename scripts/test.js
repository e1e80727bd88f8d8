/*
 * Installs what is missing, then lints, checks the types and runs the tests; a step that fails
 * ends the process, so the later ones do not run.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { installPackages, ROOT, runBin } from './setup.js';

// Comes first, since the commands below are started from node_modules/.bin.
installPackages();
runBin('biome', ['check', '--error-on-warnings']);
runBin('tsc', ['--project', '.']);
runBin('tsc', ['--project', 'src/frontend']);

const report = join(ROOT, 'node_modules', '.kestrelbay', 'tests.json');
runBin('vitest', ['run', '--reporter=default', '--reporter=json', `--outputFile.json=${report}`]);

const { numPassedTests, numFailedTests } = JSON.parse(readFileSync(report, 'utf8'));
console.log(`tests: ${numPassedTests} passed, ${numFailedTests} failed`);
