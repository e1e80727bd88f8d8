// Runs one task, in a process of its own: a script that never pauses would otherwise stop the whole application. Tells
// what happens as it happens, because the process may be ended at any time.
const crypto = require('node:crypto');
const fs = require('node:fs');
const path = require('node:path');

const MAX_LOG_ENTRIES = 500;
const MAX_LOG_LINE_LEN = 4000;
const MAX_STACK_LINES = 8;
/** The lines that the compiler puts before the script. */
const LINES_ABOVE = 2;
const PREVIEW_LENGTH = 800;

/** What the script has asked of models, by the number of the question. */
const questions = new Map();
let logEntries = 0;

process.once('message', async (task) => {
  process.on('message', takeAnswer);
  // What fails beside the script does not end it.
  const noteFailure = (error) => noteLog('error', [describeStack(error) ?? error]);
  process.on('uncaughtException', noteFailure);
  process.on('unhandledRejection', noteFailure);

  const outcome = await run(task);
  // What the script has left unfinished may end by itself.
  process.send({ kind: 'done', ...outcome }, () => process.channel?.unref());
});

async function run(task) {
  const values = {
    kestrelbay: createHelpers(task),
    console: createConsole(),
    fetch: createFetch(task),
    require,
    fs,
    path,
    process,
  };
  let script;
  try {
    const AsyncFunction = (async () => {}).constructor;
    // A comment on the last line must not hide the end of the function.
    script = new AsyncFunction(...Object.keys(values), `${task.code}\n`);
  } catch (error) {
    return { error: `compile error: ${error.message}` };
  }
  let result;
  try {
    result = await script(...Object.values(values));
  } catch (error) {
    const stack = describeStack(error);
    if (stack) noteLog('error', [stack]);
    return { error: `${error?.message || error}${describeCause(error)}` };
  }
  keepResult(task, result);
  return { error: null };
}

/** What a task returns becomes a file, the newest of its output. */
function keepResult({ outputDir }, result) {
  if (result === undefined || result === null) return;
  try {
    const isText = typeof result === 'string';
    writeOutput(outputDir, isText ? 'latest.txt' : 'latest.json', isText ? result : toJson(result), {
      source: 'auto-return',
      isPreview: true,
    });
  } catch (error) {
    noteLog('warn', [`auto-persist of return value failed: ${error.message}`]);
  }
}

function createHelpers({ taskId, name, runId, triggeredBy, outputDir, outputUrlBase }) {
  return {
    taskId,
    name,
    runId,
    triggeredBy,
    outputDir,
    log: (...values) => noteLog('log', values),
    write(filename, content) {
      requireSafeName('write', filename);
      const written = writeOutput(outputDir, filename, toFileContent(content), {
        isPreview: typeof content === 'string',
      });
      return { ...written, url: outputUrlBase ? `${outputUrlBase}/${encodeURIComponent(filename)}` : null };
    },
    read(filename) {
      requireSafeName('read', filename);
      const file = findPlace(outputDir, filename);
      return fs.existsSync(file) ? fs.readFileSync(file, 'utf8') : null;
    },
    listOutputs() {
      if (!fs.existsSync(outputDir)) return [];
      return fs.readdirSync(outputDir).filter((entry) => !entry.startsWith('.'));
    },
    localLLM: (prompt, options) => ask('localLLM', prompt, options),
    llm: (prompt, options) => ask('llm', prompt, options),
  };
}

function writeOutput(outputDir, name, data, { source, isPreview }) {
  const file = findPlace(outputDir, name);
  fs.mkdirSync(path.dirname(file), { recursive: true });
  // A display that reads the file just now gets the old one or the new one, never half of one.
  const temporary = path.join(path.dirname(file), `.kestrelbay-${crypto.randomBytes(6).toString('hex')}.tmp`);
  try {
    fs.writeFileSync(temporary, data);
    renameWhenFree(temporary, file);
  } catch (error) {
    fs.rmSync(temporary, { force: true });
    throw error;
  }
  const bytes = Buffer.byteLength(data);
  process.send({
    kind: 'file',
    file: { name, bytes, writtenAt: new Date().toISOString(), source },
    preview: isPreview ? cutText(data, PREVIEW_LENGTH) : null,
  });
  return { path: file, bytes };
}

/** Like `findOutputPath`: scripts name files by the time, and Windows takes no ":" there. */
function findPlace(outputDir, name) {
  if (process.platform !== 'win32') return path.join(outputDir, name);
  const given = name.split(/[/\\]/).filter((part) => part !== '.');
  const parts = given.map((part) => {
    const portable = part.normalize('NFC').replace(/[<>:"|?*\u0000-\u001f]|[. ]$/g, '_');
    return /^(con|prn|aux|nul|(com|lpt)[1-9¹²³])(\.|$)/i.test(portable) ? `_${portable}` : portable;
  });
  return path.join(outputDir, ...parts);
}

/** On Windows, a display that reads the file or a virus scanner holds it for a moment. Like `base/files`. */
function renameWhenFree(from, to) {
  for (let left = 100; ; left--) {
    try {
      fs.renameSync(from, to);
      return;
    } catch (error) {
      if (left === 0 || !['EPERM', 'EACCES', 'EBUSY'].includes(error.code)) throw error;
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 20);
    }
  }
}

function requireSafeName(operation, name) {
  const isSafe =
    typeof name === 'string' &&
    name !== '' &&
    !name.includes('..') &&
    !name.includes('\0') &&
    !path.isAbsolute(name);
  if (!isSafe) throw new Error(`kestrelbay.${operation}: unsafe filename "${name}"`);
}

function toFileContent(value) {
  if (typeof value === 'string' || ArrayBuffer.isView(value)) return value;
  const isBytes = value instanceof ArrayBuffer || value instanceof SharedArrayBuffer;
  return isBytes ? Buffer.from(value) : toJson(value);
}

function toJson(value) {
  const text = JSON.stringify(value, refuseLoss, 2);
  if (text === undefined) throw new Error('This value has no JSON form');
  return text;
}

/** JSON makes nothing of some objects, such as the answer to a request, and the script would take them for stored. */
function refuseLoss(_key, value) {
  if (value instanceof Error) return describeValue(value);
  const isEmpty = typeof value === 'object' && value !== null && Object.keys(value).length === 0;
  const kind = Object.prototype.toString.call(value).slice('[object '.length, -1);
  if (!isEmpty || ['Array', 'Object'].includes(kind)) return value;
  throw new Error(`This ${kind} has no JSON form: give its text or its bytes`);
}

function createConsole() {
  const levels = ['log', 'info', 'warn', 'error', 'debug'];
  const captured = levels.map((level) => [level, (...values) => noteLog(level, values)]);
  return { ...console, ...Object.fromEntries(captured) };
}

function noteLog(level, values) {
  logEntries += 1;
  if (logEntries > MAX_LOG_ENTRIES) return;
  const text = describeValues(values);
  const isLong = text.length > MAX_LOG_LINE_LEN;
  process.send({
    kind: 'log',
    entry: {
      t: new Date().toISOString(),
      level,
      text: isLong ? `${cutText(text, MAX_LOG_LINE_LEN)}… [truncated]` : text,
    },
  });
}

/** Half a character, which a cut through an emoji leaves behind, would show as a question mark. */
function cutText(text, length) {
  return text.slice(0, length).replace(/[\uD800-\uDBFF]$/, '');
}

function describeValues(values) {
  try {
    return values.map(describeValue).join(' ');
  } catch {
    return '[unserializable log]';
  }
}

function describeValue(value) {
  if (typeof value === 'string') return value;
  // JSON would show nothing of it.
  if (value instanceof Error) return `${value}${describeCause(value)}`;
  try {
    return JSON.stringify(value) ?? '';
  } catch {
    return String(value);
  }
}

/** A request that failed says no more than that; why stands in its cause. */
function describeCause(error) {
  const cause = error?.cause;
  return cause ? `: ${cause.message || cause.code || cause}` : '';
}

/** The lines of the user's own script, by the numbers that the editor shows. */
function describeStack(error) {
  if (typeof error?.stack !== 'string') return undefined;
  const [title, ...places] = error.stack.split('\n');
  return [`${title}${describeCause(error)}`, ...places]
    .map((line) =>
      line.replace(/eval at .*<anonymous>:(\d+):(\d+)/, (_, number, column) => {
        return `task:${number - LINES_ABOVE}:${column}`;
      }),
    )
    .filter((line) => !line.includes('[eval]'))
    .slice(0, MAX_STACK_LINES)
    .join('\n');
}

/** Models are the application's: it holds the keys. */
function ask(helper, prompt, options) {
  const id = questions.size + 1;
  const answer = new Promise((resolve, reject) => questions.set(id, { resolve, reject }));
  process.send({ kind: 'ask', id, helper, prompt: String(prompt ?? ''), options: options ?? {} });
  return answer;
}

function takeAnswer({ id, text, error }) {
  const question = questions.get(id);
  if (error === undefined) question?.resolve(text);
  else question?.reject(new Error(error));
}

/** Calls to the application's own API carry its token, and no others. */
function createFetch({ apiToken, triggeredBy }) {
  return async (address, options) => {
    const request = new Request(address, options);
    const url = new URL(request.url);
    const isOwn =
      url.protocol === 'http:' &&
      ['127.0.0.1', 'localhost'].includes(url.hostname) &&
      url.port === process.env.PORT;
    if (!isOwn) return fetch(request);
    const headers = new Headers(request.headers);
    headers.set('x-kestrelbay-auth', apiToken);
    // The usage log tells what the user has started from what ran by itself.
    if (triggeredBy === 'manual') headers.set('x-kestrelbay-started-by', 'user');
    // A followed redirect would carry the token along to wherever it points.
    return fetch(request, { headers, redirect: 'manual' });
  };
}
