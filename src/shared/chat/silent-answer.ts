/** Told in place of an answer where a model had nothing to say and had done nothing: the message can go out once more. */
export const SILENT_ANSWER =
  'The model answered without a text. Send your message again, or go on with another model.';
