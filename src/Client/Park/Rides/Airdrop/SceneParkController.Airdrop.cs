/*
 * Gives each park scene controller an AirDropController, which starts listening when created.
 */
namespace Client;

public sealed partial class SceneParkController
{
    public AirDropController airDropController { get; } = new();
}
