// What the app loads after its first screen. A test that ended while it's on its way would be said to have failed.
import '../manager/account/synchronise'
import '../manager/messages/push_dispatch'
