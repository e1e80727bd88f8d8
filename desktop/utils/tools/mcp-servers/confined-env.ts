import type { JsonRecord } from '#shared/values/unknown-values.js';

/** What programs need to find their files. The provider keys, the API's port and all else of ours stays here. */
const PARENT_ENV_ALLOWLIST =
  process.platform === 'win32'
    ? [
        'PATH',
        'PATHEXT',
        'SYSTEMROOT',
        'SYSTEMDRIVE',
        'COMSPEC',
        'WINDIR',
        'TEMP',
        'TMP',
        'USERPROFILE',
        'APPDATA',
        'LOCALAPPDATA',
        'PROGRAMFILES',
        'PROGRAMFILES(X86)',
        'PROGRAMDATA',
        'HOMEDRIVE',
        'HOMEPATH',
        'NUMBER_OF_PROCESSORS',
      ]
    : ['PATH', 'HOME', 'USER', 'SHELL', 'LANG', 'LC_ALL', 'TMPDIR'];

type ServerIdentity = { name: string; version: string; serverDir: string };

/** What any program of the user's may know of this process's environment. */
export function pickProgramEnv(): NodeJS.ProcessEnv {
  const inherited = PARENT_ENV_ALLOWLIST.filter((variable) => process.env[variable] !== undefined);
  return Object.fromEntries(inherited.map((variable) => [variable, process.env[variable]]));
}

/** The whole environment of a user's server. */
export function buildConfinedServerEnv(
  serverEnv: JsonRecord = {},
  { name, version, serverDir }: ServerIdentity,
): NodeJS.ProcessEnv {
  return {
    ...pickProgramEnv(),
    ...Object.fromEntries(Object.entries(serverEnv).map(([variable, value]) => [variable, String(value)])),
    MCP_SERVER_NAME: name,
    MCP_SERVER_VERSION: version,
    MCP_SERVER_DIR: serverDir,
  };
}
