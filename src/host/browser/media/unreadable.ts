import { isFull } from '../../../utils/full_phone'
import { showErrorSnackBar } from '../../../utils/message'

/** Tells why a file that the user has chosen isn't there: what this phone can't open isn't of use to anybody else. */
export const tellUnreadable = ({ name }: File, error: unknown) =>
  showErrorSnackBar(isFull(error) ? '手机存储空间不足，请清理后重试' : `无法打开${name}`)
