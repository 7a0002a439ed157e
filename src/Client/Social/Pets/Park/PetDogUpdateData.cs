namespace Client;

/// <summary>A dog's position and movement, as last sent to or received from the server.</summary>
public sealed class PetDogUpdateData
{
    public Vector3 position;
    public float rotation;
    public float speed;
    public float speedV;
}
