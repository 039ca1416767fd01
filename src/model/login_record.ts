import { integer, JsonRecord, text } from './json'

/** One sign-in of the account, on some device. */
export class LoginRecord extends JsonRecord {
  platform = ''
  uuid = ''
  brand = ''
  name = ''
  systemVersion = ''
  ipLocation = ''
  loginTime = 0

  static override fields = this.table<LoginRecord>({
    platform: text(),
    uuid: text(),
    brand: text(),
    name: text(),
    systemVersion: text(),
    ipLocation: text(),
    loginTime: integer(),
  })

  get displayName(): string {
    return (this.brand && `${this.brand} `) + this.name || '未知设备'
  }
}
