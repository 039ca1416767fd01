/** Everything that the server can be asked for, a method an endpoint. Failures are replies with another `code`. */
export * as HttpApi from './http_api/index'
