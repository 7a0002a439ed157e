namespace Client;

public sealed partial class SceneParkController
{
    /// <summary>The controller of the park's sea battle.</summary>
    public DoubleBoatController boatController { get; }
}
