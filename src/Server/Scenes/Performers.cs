namespace Server;

/// <summary>Those who stand on a scene's stage.</summary>
internal sealed class Performers : List<Player>;
