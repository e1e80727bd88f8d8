import type { Response } from 'express';

/** Answers a file to save under its name, which may be in any script. */
export function sendAttachment(res: Response, name: string, type: string, content: string | Buffer): void {
  const plainName = name
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .replace(/[^ -~]+|["\\]/g, '_');
  // Headers hold no other letters than those of Latin-1, so newer programs read the second name.
  const fullName = plainName === name ? '' : `; filename*=UTF-8''${encodeName(name)}`;
  res.set({
    'Content-Type': type,
    'Content-Disposition': `attachment; filename="${plainName}"${fullName}`,
  });
  res.send(content);
}

function encodeName(name: string): string {
  return encodeURIComponent(name).replace(
    /['()*]/g,
    (sign) => `%${sign.charCodeAt(0).toString(16).toUpperCase()}`,
  );
}
