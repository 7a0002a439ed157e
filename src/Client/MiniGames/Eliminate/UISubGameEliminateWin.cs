namespace Client;

/// <summary>For the team that has won.</summary>
public sealed class UISubGameEliminateWin : UISubGameEliminateSettle;
