namespace Server;

/// <summary>Somebody challenges somebody else, and waits for the answer.</summary>
internal sealed record DuelInvitation(long Id, Scene Scene, Player Inviter, Player Invitee, long TimeOut);
