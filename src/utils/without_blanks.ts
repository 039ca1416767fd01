/**
 * A number or a code as it is meant: a copied one comes with blanks, and with marks that nobody sees; a phone number also
 * with its country's and with signs between the digits ("+86 138-0013-8000"). Those may belong to any other text, such as
 * an e-mail address.
 */
export function withoutBlanks(text: string): string {
  const visible = text.replace(/[\s\p{Cf}]/gu, '')
  const digits = visible.replace(/[\p{Pd}\p{Ps}\p{Pe}.]/gu, '').replace(/^\+86/, '')
  return /^\d*$/.test(digits) ? digits : visible
}

/** Marks an accessor that holds such a number or code. */
export const blankless = <Owner>(
  accessor: ClassAccessorDecoratorTarget<Owner, string>,
): ClassAccessorDecoratorResult<Owner, string> => ({
  set(text) {
    accessor.set.call(this, withoutBlanks(text))
  },
})
