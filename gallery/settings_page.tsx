import { appNavigator } from '../src/navigation/navigator'
import { routes } from '../src/page/routes'
import { MessageOverlay } from '../src/widget/messages/message_overlay'
import { NavigatorView } from '../src/widget/navigator_view'
import { Openers } from './openers'
import { Phone } from './phone'
import { medias } from './sandbox_phone'

appNavigator.install(routes, '/login')

const openers = {
  changePhoneNumber: () => {
    // The change ends on the settings.
    const stop = appNavigator.watch(() => {
      stop()
      void appNavigator.push('/change_phone_number_verify')
    })
    void appNavigator.push('/setting')
  },
  loginRecords: () => appNavigator.push('/login_records'),
  feedback: () => appNavigator.push('/feedback'),
  complaint: () => appNavigator.push('/complaintUser', { media: medias[0]! }),
}

/** The screens of the settings that no row leads to. The code for a new number is 1234. */
export default () => (
  <Phone>
    <Openers openers={openers} />
    <NavigatorView navigator={appNavigator} />
    <MessageOverlay />
  </Phone>
)
