using Google.Protobuf;

namespace Server;

/// <summary>Runs a route's handler on a request's bytes.</summary>
/// <param name="reply">The reply's bytes; none for a notify.</param>
/// <returns>Why the request is refused, or none.</returns>
internal delegate Refusal? RouteHandler(Connection connection, ByteString body, out ByteString? reply);
