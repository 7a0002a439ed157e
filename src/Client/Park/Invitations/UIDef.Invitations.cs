/*
 * Holds the prefab paths with which UIManager is told which invitation window to open.
 */
namespace Client;

public static partial class UIDef
{
    public const string UIParkFacilityInvitee = "Assets/GameRes/UI/Park/Prefabs/park_facility_invitee.prefab";
    public const string UIResidentInvitation = "Assets/GameRes/UI/Park/Prefabs/resident_invitation.prefab";
}
