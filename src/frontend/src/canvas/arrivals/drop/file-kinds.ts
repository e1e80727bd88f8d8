const TEXT_EXTENSIONS = new Set(
  'txt md json csv js mjs cjs ts tsx jsx css html htm svg xml yml yaml toml ini log py rb go rs java c h cpp hpp cs sh ps1 bat sql'.split(
    ' ',
  ),
);
const FILE_TYPES: Record<string, FileKind> = {
  json: 'JSON',
  csv: 'CSV',
  pdf: 'PDF',
  docx: 'DOCX',
  doc: 'DOCX',
};

/** Photos of phones, which the server makes JPEGs of. Many systems have no type for them. */
const HEIF_NAME = /\.hei[cf]$/i;

export type FileKind = 'Image' | 'Text' | 'JSON' | 'CSV' | 'PDF' | 'DOCX';

/** Null for files that no model could read. */
export function findFileKind({ name, type }: File): FileKind | null {
  if (type.startsWith('image/') || HEIF_NAME.test(name)) return 'Image';
  const extension = name.split('.').at(-1)!.toLowerCase();
  const isText = TEXT_EXTENSIONS.has(extension) || type.startsWith('text/');
  const kind = Object.hasOwn(FILE_TYPES, extension) ? FILE_TYPES[extension]! : null;
  return kind ?? (isText ? 'Text' : null);
}
