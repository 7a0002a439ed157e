using DefProto;

namespace Server;

/// <summary>Something that a resident can do alone in the park, such as fishing.</summary>
/// <param name="Place">Where the resident has to stand.</param>
/// <param name="Yaw">The direction in which the resident looks there, in degrees.</param>
/// <param name="Duration">How long the resident stays, or null if the activity ends by itself.</param>
internal sealed record ResidentActivity(CSFacilityStart Request, Vector3 Place, float Yaw = 0, TimeSpan? Duration = null);
