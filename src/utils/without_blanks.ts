/** A number or a code as it is meant: a copied one comes with blanks ("138 0013 8000"), and with marks that nobody sees. */
export const withoutBlanks = (text: string) => text.replace(/[\s\p{Cf}]/gu, '')

/** Marks an accessor that holds such a number or code. */
export const blankless = <Owner>(
  accessor: ClassAccessorDecoratorTarget<Owner, string>,
): ClassAccessorDecoratorResult<Owner, string> => ({
  set(text) {
    accessor.set.call(this, withoutBlanks(text))
  },
})
