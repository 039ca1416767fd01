import { MQTTClient } from '../../net/mqtt_client'
import { onPushData } from './push_dispatch'

/** The app's one push connection. */
export const mqttClient = new MQTTClient(onPushData)
