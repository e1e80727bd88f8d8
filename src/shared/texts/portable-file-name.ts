import { toNameForm } from './same-name.js';

const RESERVED_NAME = /^(con|prn|aux|nul|(com|lpt)[1-9¹²³])(\.|$)/i;

/** Windows keeps these names for devices, which swallow what is written to them. */
export function isReservedDeviceName(name: string): boolean {
  return RESERVED_NAME.test(name);
}

/** The name under which a file that is called so elsewhere can lie on every system. */
export function toPortableFileName(name: string): string {
  const portable = toNameForm(name).replace(/[<>:"/\\|?*\u0000-\u001f]|[. ]$/g, '_');
  return isReservedDeviceName(portable) ? `_${portable}` : portable;
}
