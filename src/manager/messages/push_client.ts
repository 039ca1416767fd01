import { MQTTClient } from '../../net/mqtt_client'

/** The app's one push connection. No screen waits for what its messages do, so the code for that comes with it. */
export const mqttClient = new MQTTClient(async () => (await import('./push_dispatch')).onPushData)
