namespace Client;

/// <summary>For the team that has lost.</summary>
public sealed class UISubGameEliminateLose : UISubGameEliminateSettle;
