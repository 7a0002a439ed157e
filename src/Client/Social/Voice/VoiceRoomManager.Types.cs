namespace Client;

public sealed partial class VoiceRoomManager
{
    /// <summary>What a voice room is for. The names of the values are sent to the server, so they must not change.</summary>
    public enum VoiceRoomType
    {
        None = 0,
        GuestRoom = 1,
        TeamRoom = 2,
        ParkFacilityRoom = 3,
        ParkourTeamRoom = 4,
        ParkourComRoom = 5,
        EliminateRoom = 6,
        PunishRoom = 7,
        PetHomeRoom = 8,
        StageRoom = 9,
        GlobalRoom = 10,
    }
}
