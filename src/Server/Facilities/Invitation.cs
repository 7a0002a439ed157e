using DefProto;

namespace Server;

/// <summary>Somebody asks somebody else along on a ride, and waits for the answer.</summary>
internal sealed record Invitation(Ride Ride, CSFacilityStart Request, Player Inviter, Player Invitee, string Channel);
