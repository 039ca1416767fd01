import type { Endpoint } from './http_api/endpoint'
import * as methods from './http_api/index'

const isEndpoint = (method: object): method is Endpoint => 'path' in method

/** All that the app posts to the server, by path. The server side checks its own routes and their bodies with it. */
export const endpoints = new Map(
  [...Object.values(methods), ...Object.values(methods.chatEndpoints)]
    .filter(isEndpoint)
    .map(endpoint => [endpoint.path, endpoint]),
)
