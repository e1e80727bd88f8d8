import { z } from 'zod';

/** Where "." is, only the assistant knows: what is kept under it would be told in every repository. */
export const projectName = z
  .string()
  .refine((name) => !/^\.{1,2}(?:[\\/]|$)/.test(name), 'Give the full path of the folder')
  .optional();
