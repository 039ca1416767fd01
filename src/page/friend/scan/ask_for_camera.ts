import { permissions } from '../../../channel/permissions'

/** Has the phone ask the user unless he has agreed already. What a refusal leads to is the caller's matter. */
export const askForCamera = async (): Promise<boolean> =>
  (await permissions.status('camera')) === 'granted' || permissions.request('camera')
